/*
 * Maps diy/diy to the fields its answer holds.
 */
import type { PromisedTable } from '../plain'

export default {
  'diy/diy': 'id name mode title value page share',
} satisfies PromisedTable
