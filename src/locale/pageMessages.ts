import { addMessages } from './messages'

// The browser build leaves these out: there each page brings its own.
addMessages(import.meta.glob(
  ['../{app,addon/*}/locale/*/*.json', '!**/common.json'],
  { eager: true, query: '?raw', import: 'default' },
))
