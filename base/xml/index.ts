export { escapeXml } from "./escape-xml.ts";
export { parseXml } from "./parse-xml.ts";
