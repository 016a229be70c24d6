/** @throws SyntaxError if the text isn't well-formed */
export function parseXml(text: string): Document {
  const xml = new DOMParser().parseFromString(text, "text/xml");
  const error = xml.querySelector("parsererror");
  if (error) throw new SyntaxError(error.textContent);
  return xml;
}
