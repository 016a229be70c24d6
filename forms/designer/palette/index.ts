export { ControlPalette } from "./control-palette.ts";
