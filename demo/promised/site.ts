/*
 * Pairs request paths with the names of fields, written as text with braces around the fields that
 * lie within another. `satisfies` checks the table against PromisedTable without widening its
 * type.
 */
import type { PromisedTable } from '../plain'

/**
 * Kept apart because two entries need it: 'init' nests it under site_info, 'site' has it at the
 * top.
 */
const site = 'status site_addons wap_url front_end_logo front_end_icon phone'
const login = 'is_username is_mobile is_auth_register is_force_access_user_info is_bind_mobile agreement_show is_univerify wechat_error bg_url logo desc'

export default {
  'init': `
    tabbar_list! theme_list! member_level member_exist site_info { ${site} } login_config { ${login} }
    map_config { map_type key tianditu_map_web_key is_open valid_time }
    copyright { copyright_desc copyright_link gov_record gov_url icp icp_app logo }
    app_config { wechat_app_id weapp_original }`,
  'site': site,
  'app/newversion': 'version_code version_name version_desc is_forced_upgrade upgrade_type package_path',
  'sys/config/scan': 'internal { path passthrough } external { domain }',
  'agreement/*': 'title agreement_key_name content',
  'diy/share': 'wechat { title desc url } weapp { title url }',
} satisfies PromisedTable
