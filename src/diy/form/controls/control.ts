import type { ControlSetup, FieldItem } from '../fields'

/** What every control gets; its model is what was typed or chosen. */
export interface ControlProps {
  item: FieldItem
  setup: ControlSetup
  /** For the row that it stands in. */
  row: { label: string; required: boolean; placeholder: string; error: string }
}

export const limitOf = ({ item, setup }: ControlProps) => Number(item.limit) || setup.limit || 100
