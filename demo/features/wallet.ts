/*
 * Registers recharge without settings, which is enough to list it as an add-on.
 */
import { modules } from '../modules'

modules.recharge = {}
