import type { PromisedTable } from '../plain'

export default {
  'verify': 'code qrcode barcode',
} satisfies PromisedTable
