import { modules } from '../modules'

// As on a site whose module is newer than its themes.
modules.cms = { colors: null }
