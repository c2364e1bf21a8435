/// <reference types="vite/client" />

interface ImportMetaEnv {
  readonly VITE_APP_BASE_URL: string
  readonly VITE_IMG_DOMAIN: string
  readonly VITE_APP_BASE_HOST?: string
  readonly VITE_WEAPP_PAY_BRIDGE_ENABLED?: string
  readonly VITE_WEAPP_PAY_BRIDGE_TYPE?: string
  /** "fixture" in development only. */
  readonly VITE_PET_AI_SOURCE?: string
}
