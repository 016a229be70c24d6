/**
 * Types imports ending in `?icon-font`; a top-level import here would turn this into a module
 * augmentation.
 */
declare module "*?icon-font" {
  const font: import("./icon-font.ts").IconFont;
  export default font;
}
