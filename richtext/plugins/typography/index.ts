export { TypographyPlugin as default } from "./typography-plugin.ts";
