export { decodeXml } from "./decode-xml.ts";
export { foreignPart } from "./namespaces.ts";
export { parseXml } from "./parse-xml.ts";
export { printXml } from "./print-xml.ts";
export { isTrue, withoutInvalidCharacters, XmlElement } from "./xml-element.ts";
export { XmlProblem } from "./xml-problem.ts";
