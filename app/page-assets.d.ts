/** What a page may import besides code; the page build turns a picture into its address. */
declare module '*.css'
declare module '*.svg' {
  const address: string
  export default address
}
