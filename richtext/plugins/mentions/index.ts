export { MentionsPlugin as default } from "./mentions-plugin.ts";
