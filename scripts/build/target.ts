/** The oldest script engines that the app runs in, on phones and in browsers. What can't be compiled for them, the lint rules keep out. */
export const OLDEST = ['ios13', 'chrome66']

export const forPhones = () => ['app', 'app-plus', 'app-harmony'].includes(process.env.UNI_PLATFORM ?? '')
