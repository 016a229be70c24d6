export { FooterPlugin } from "./footer-plugin.ts";
