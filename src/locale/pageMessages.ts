import './english'
import { addMessages } from './messages'

// The browser build leaves these out: there pages and widgets bring their own, and English comes when somebody reads it.
addMessages(import.meta.glob(
  ['../{app,addon/*}/locale/zh-Hans/*.json', '../addon/*/locale/zh-Hans.json'],
  { eager: true, query: '?raw', import: 'default' },
))
