export { TypographyPlugin } from "./typography-plugin.ts";
