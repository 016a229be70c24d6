export { AnchorLinksPlugin } from "./anchor-links-plugin.ts";
