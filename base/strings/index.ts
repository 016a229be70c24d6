export { StringLocalizer } from "./string-localizer.ts";
