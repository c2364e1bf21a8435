import type { PromisedTable } from '../plain'

export default {
  'GET member/address': 'id name mobile full_address lat lng is_default',
  'POST member/address': '',
  'GET member/address/*': 'id name mobile province_id city_id district_id lat lng address address_name full_address is_default',
  'PUT member/address/*': '',
  'area/list_by_pid/*': 'id name',
  'area/code/*': 'province { id name } city { id name } district { id name }',
  'area/address_by_latlng': 'province province_id city city_id district district_id community formatted_addresses full_address',
} satisfies PromisedTable
