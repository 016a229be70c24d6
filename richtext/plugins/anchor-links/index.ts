export { AnchorLinksPlugin as default } from "./anchor-links-plugin.ts";
