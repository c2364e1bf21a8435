/** What a build fixes: where the server and the pictures are, and the names both sides agreed on. */
export const appEnv = {
  APP_BASE_URL: import.meta.env.VITE_APP_BASE_URL ?? '/api',
  IMG_DOMAIN: import.meta.env.VITE_IMG_DOMAIN ?? '',
  /** Put before an APP_BASE_URL that names no host. */
  APP_BASE_HOST: import.meta.env.VITE_APP_BASE_HOST ?? '',
  REQUEST_STORAGE_TOKEN_KEY: 'wapToken',
  REQUEST_HEADER_TOKEN_KEY: 'token',
  REQUEST_HEADER_CHANNEL_KEY: 'channel',
  /** Hours by which the shop's clock is ahead of UTC, in summer and winter. */
  SHOP_TIME_ZONE: 8,
  APP_VERSION: '1.0.0',
  /** Where anybody can look up the site's filing number. */
  FILING_SITE: 'https://beian.miit.gov.cn/',
  WEAPP_PAY_BRIDGE_ENABLED: import.meta.env.VITE_WEAPP_PAY_BRIDGE_ENABLED,
  WEAPP_PAY_BRIDGE_TYPE: import.meta.env.VITE_WEAPP_PAY_BRIDGE_TYPE,
}
