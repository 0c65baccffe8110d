declare module 'virtual:chinese-typeface' {
  /** A data address, made by `scripts/chinese-typeface.mjs`. */
  const address: string;
  export default address;
}
