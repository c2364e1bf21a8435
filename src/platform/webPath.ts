/** The path in the browser's address bar, which changes before the page itself is there. */
export const webPath = () => location.pathname
