export { MentionsPlugin } from "./mentions-plugin.ts";
