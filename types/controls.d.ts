import type { ComponentObjectPropsOptions, DefineComponent } from 'vue'
import type { checkboxProps } from 'wot-design-uni/components/wd-checkbox/types'
import type { countDownProps } from 'wot-design-uni/components/wd-count-down/types'
import type { datetimePickerProps } from 'wot-design-uni/components/wd-datetime-picker/types'
import type { datetimePickerViewProps } from 'wot-design-uni/components/wd-datetime-picker-view/types'
import type { imgCropperProps } from 'wot-design-uni/components/wd-img-cropper/types'
import type { inputNumberProps } from 'wot-design-uni/components/wd-input-number/types'
import type { pickerProps } from 'wot-design-uni/components/wd-picker/types'
import type { popupProps } from 'wot-design-uni/components/wd-popup/types'
import type { rateProps } from 'wot-design-uni/components/wd-rate/types'
import type { skeletonProps } from 'wot-design-uni/components/wd-skeleton/types'
import type { swipeActionProps } from 'wot-design-uni/components/wd-swipe-action/types'
import type { switchProps } from 'wot-design-uni/components/wd-switch/types'
import type { tabProps } from 'wot-design-uni/components/wd-tab/types'
import type { tabsProps } from 'wot-design-uni/components/wd-tabs/types'

// The library's own declaration of its controls brings its type errors along, so those in use are named here.
type Control<Props extends ComponentObjectPropsOptions> = DefineComponent<Props>

declare module 'vue' {
  interface GlobalComponents {
    WdCheckbox: Control<typeof checkboxProps>
    WdCountDown: Control<typeof countDownProps>
    WdDatetimePicker: Control<typeof datetimePickerProps>
    WdDatetimePickerView: Control<typeof datetimePickerViewProps>
    WdImgCropper: Control<typeof imgCropperProps>
    WdInputNumber: Control<typeof inputNumberProps>
    WdPicker: Control<typeof pickerProps>
    WdPopup: Control<typeof popupProps>
    WdRate: Control<typeof rateProps>
    WdSkeleton: Control<typeof skeletonProps>
    WdSwipeAction: Control<typeof swipeActionProps>
    WdSwitch: Control<typeof switchProps>
    WdTab: Control<typeof tabProps>
    WdTabs: Control<typeof tabsProps>
  }
}
