/*
 * Ties the control names that field types carry in `edit` to the Vue components behind them, so
 * several kinds of field can share one component.
 */
import type { Component } from 'vue'
import type { ControlName } from '../fields'
import AreaControl from './AreaControl.vue'
import ChoiceControl from './ChoiceControl.vue'
import ConsentControl from './ConsentControl.vue'
import ConsentWindow from './ConsentWindow.vue'
import MomentControl from './MomentControl.vue'
import PointControl from './PointControl.vue'
import TableControl from './TableControl.vue'
import TextareaControl from './TextareaControl.vue'
import TextControl from './TextControl.vue'
import UploadControl from './UploadControl.vue'

/**
 * A name added to `ControlName` without an entry here fails type checking. FormDate and
 * FormTimeScope both have `edit: 'moment'`, so both lead to MomentControl.
 */
export const controls: Record<ControlName, Component> = {
  text: TextControl,
  textarea: TextareaControl,
  choice: ChoiceControl,
  moment: MomentControl,
  upload: UploadControl,
  area: AreaControl,
  point: PointControl,
  table: TableControl,
  consent: ConsentControl,
  consentWindow: ConsentWindow,
}
