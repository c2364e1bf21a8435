import type { PromisedTable } from '../plain'

export default {
  'cms/category': 'data { category_id name }',
  'cms/article': 'data { id title image create_time visit visit_virtual }',
  'cms/article/*': 'id title create_time summary content intro image',
} satisfies PromisedTable
