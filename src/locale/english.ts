import { enBaseMessages } from './baseMessages.en'
import titles from './en.json'
import { addLanguage } from './messages'

export { titles }

// The browser fetches this file when somebody reads English.
addLanguage('en', [enBaseMessages, titles], import.meta.glob(
  ['../{app,addon/*}/locale/en/*.json', '../addon/*/locale/en.json'],
  { eager: true, query: '?raw', import: 'default' },
))
