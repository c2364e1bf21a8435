import { modules } from '../modules'

modules.recharge = {}
modules.xk_transfer = {}
