import { computed, type PropType, watch } from 'vue'
import { useDiyStore } from '@/diy/store'
import type { DiyComponentData, DiyGlobal, DiyLink } from '@/diy/design'
import type { BoxSettings, TextSettings } from './style'

/** What the renderer hands to every widget; `value` are settings given directly, by a page that uses the widget on its own. */
export const widgetProps = {
  component: { type: Object as PropType<DiyComponentData> },
  index: { type: Number, default: 0 },
  value: { type: Object as PropType<Partial<DiyComponentData>> },
  global: { type: Object as PropType<DiyGlobal> },
  scrollBool: { type: [Boolean, Number, String] as PropType<boolean | number | string> },
}

export interface WidgetInputs {
  component?: DiyComponentData
  index: number
  value?: Partial<DiyComponentData>
}

export const widgetEvents = { 'update:componentIsShow': (shown: boolean) => typeof shown === 'boolean' }

/** The groups of settings that widgets have in common, so that a designer meets one vocabulary. */
export interface TitleStyle extends TextSettings {
  way?: string
  text?: string
  imgUrl?: string
  link?: DiyLink
}
export interface SubTitleStyle extends TextSettings {
  text?: string
  bgColor?: string
  rounded?: number
}
export interface MoreStyle extends TextSettings {
  text?: string
  link?: DiyLink
}
export interface ButtonStyle extends TextSettings {
  text?: string
  link?: DiyLink
  bgColor?: string
  startBgColor?: string
  endBgColor?: string
  gradientType?: string
  rounded?: number
}
export interface GoodsStyle {
  source?: string
  num?: number
  goodsIds?: (number | string)[]
  bgColor?: string
  rounded?: number
  imgRounded?: number
  labelText?: string
  labelColor?: string
  labelBgColor?: string
  labelSize?: number
}
export interface HeadSettings {
  titleStyle?: TitleStyle
  subTitleStyle?: SubTitleStyle
  moreStyle?: MoreStyle
}

/** The settings of a widget, from wherever they come, and whether a designer is looking at it. */
export function useWidget<Settings>(props: WidgetInputs) {
  const diy = useDiyStore()
  const decorating = computed(() => diy.mode === 'decorate')
  const settings = computed(
    () => (props.value ?? (decorating.value ? diy.value[props.index] : undefined) ?? props.component ?? {}) as Partial<Settings> & BoxSettings,
  )
  return { settings, decorating, openLink: (link?: DiyLink) => link && diy.toRedirect(link) }
}

/**
 * Tells the renderer whether there is anything to show, so that a widget without content leaves no empty band.
 * A page that is shown again brings a fresh record which knows nothing of the last report: then it is told again.
 */
export function reportShown(
  props: WidgetInputs,
  emit: (event: 'update:componentIsShow', shown: boolean) => void,
  shown: () => boolean,
) {
  // What the designer has switched off stays so.
  const isWanted = () => (props.component as { isShow?: unknown } | undefined)?.isShow !== false && shown()
  watch([() => props.component, isWanted], () => emit('update:componentIsShow', isWanted()), { immediate: true })
}
