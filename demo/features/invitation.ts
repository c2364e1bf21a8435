import { modules } from '../modules'

modules.invitation_direct = {}
modules.tq_area = {}
modules.tq_newman = {}
