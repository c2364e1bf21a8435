/** The login that a request goes out under. */
export interface RequestLogin {
  /** Empty for a guest. */
  readonly token: string
  /** Whether the app still runs under it. */
  holds(): boolean
}

/**
 * What the lower rooms tell the app, and ask of it. They open no page themselves and know no store above them: `src/app`
 * registers at its start what follows.
 */
export interface AppCallbacks {
  /** Asks for the login of this moment. */
  login(): RequestLogin
  /** A text for the member; it may be empty. */
  message(text: string): void
  /** The server doesn't know this moment's login any more. */
  loginRefused(): void
  /** Called as the member does something: what it gives leads them to the login, and back, should theirs turn out to be over. */
  loginAsker(): () => void
  siteClosed(): void
  siteMissing(): void
  /** `goHome`: the member wanted to go. `serverTold` settles when the server has answered, or can't be reached. */
  loggedOut(goHome: boolean, serverTold: Promise<unknown>): void
  /** The member asks for something once more that didn't load. */
  triedAgain(): void
  /** The colour of the module that is shown; empty before the first answer. */
  accentColor(): string
}

export const app: AppCallbacks = {
  login: () => ({ token: '', holds: () => true }),
  message() {},
  loginRefused() {},
  loginAsker: () => () => {},
  siteClosed() {},
  siteMissing() {},
  loggedOut() {},
  triedAgain() {},
  accentColor: () => '',
}
