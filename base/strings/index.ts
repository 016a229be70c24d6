export { type StringGroups, StringLocalizer } from "./string-localizer.ts";
