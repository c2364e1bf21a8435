/** Both answers are constants of a build, so the code for the other devices falls out of it. */
export const inBrowser = () => process.env.UNI_PLATFORM !== 'app' && process.env.UNI_PLATFORM !== 'app-harmony'

export const onHarmony = () => process.env.UNI_PLATFORM === 'app-harmony'
