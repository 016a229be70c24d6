export { LinkPlugin as default } from "./link-plugin.ts";
