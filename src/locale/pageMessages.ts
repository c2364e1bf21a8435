import './english'
import { addMessages } from './messages'

// The browser build leaves these out: there each page brings its own, and English comes when somebody reads it.
addMessages(import.meta.glob(
  ['../{app,addon/*}/locale/zh-Hans/*.json', '!**/common.json'],
  { eager: true, query: '?raw', import: 'default' },
))
