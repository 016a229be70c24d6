export { ListsPlugin as default } from "./lists-plugin.ts";
