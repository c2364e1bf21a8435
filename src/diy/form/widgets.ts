import { diyComponentDispatch } from '@/diy/dispatch'
import { fieldTypes } from './fields'
import FieldWidget from './FieldWidget.vue'
import SubmitWidget from './SubmitWidget.vue'

// Fields have a meaning on the pages of forms only, so they join the page builder's widgets when the first one opens.
for (const name in fieldTypes) diyComponentDispatch[name] = FieldWidget
diyComponentDispatch.FormSubmit = SubmitWidget
