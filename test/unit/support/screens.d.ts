/** The script of a screen; its set-up gives all that the template uses. */
declare module '*.vue?script.ts' {
  const screen: { setup(props: object, context: object): object }
  export default screen
}
