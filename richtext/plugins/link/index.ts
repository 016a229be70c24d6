export { LinkPlugin } from "./link-plugin.ts";
