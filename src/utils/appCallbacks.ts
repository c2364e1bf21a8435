/** The login that a request goes out under. */
export interface RequestLogin {
  /** Empty for a guest. */
  readonly token: string
  /** Whether the app still runs under it. */
  holds(): boolean
}

/**
 * What the request client and the member store tell the app. They show nothing and open no page themselves: `src/app`
 * registers at its start what follows.
 */
export interface AppCallbacks {
  /** Asks for the login of this moment. */
  login(): RequestLogin
  /** A text for the member; it may be empty. */
  message(text: string): void
  /** The server doesn't know this moment's login any more. */
  loginRefused(): void
  siteClosed(): void
  siteMissing(): void
  /** `goHome`: the member wanted to go. `serverTold` settles when the server has answered, or can't be reached. */
  loggedOut(goHome: boolean, serverTold: Promise<unknown>): void
}

export const app: AppCallbacks = {
  login: () => ({ token: '', holds: () => false }),
  message() {},
  loginRefused() {},
  siteClosed() {},
  siteMissing() {},
  loggedOut() {},
}
