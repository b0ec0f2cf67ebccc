/** The package types its converters, but not the tables that they are made of. */
declare module 'opencc-js/dict/*' {
  const pairs: string;
  export default pairs;
}
