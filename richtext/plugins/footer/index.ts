export { FooterPlugin as default } from "./footer-plugin.ts";
