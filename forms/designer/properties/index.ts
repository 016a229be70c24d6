export { PropertiesWindow } from "./properties-window.ts";
