/** The path in the browser's address bar, which changes before the page itself is there. */
export const webPath = () => location.pathname
/** Starts the app anew at that address: a browser asks only once for code that it didn't get. */
export const reopenWeb = () => location.reload()
