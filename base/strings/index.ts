export { scriptFolder } from "./script-folder.ts";
export { StringLocalizer } from "./string-localizer.ts";
