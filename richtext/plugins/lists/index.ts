export { ListsPlugin } from "./lists-plugin.ts";
