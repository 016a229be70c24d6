/** The width by the height of the SVG file that a `data:` address holds. Other files can't be read: they get twice the height. */
export function svgRatio(address: string): number {
  const [root = ""] = /<svg\s[^>]*>/i.exec(textOf(address)) ?? [];
  const [, , width, height] = readNumbers(root, "viewBox");
  const [ownWidth = width] = readNumbers(root, "width");
  const [ownHeight = height] = readNumbers(root, "height");
  const ratio = Number(ownWidth) / Number(ownHeight);
  return ratio > 0 && Number.isFinite(ratio) ? ratio : 2;
}

function textOf(address: string): string {
  const [, encoding, data = ""] = /^data:[^,]*?(;base64)?,(.*)$/is.exec(address) ?? [];
  try {
    return encoding ? atob(data) : decodeURIComponent(data);
  } catch {
    return "";
  }
}

/** Those of an attribute. Lengths in percent depend on the place where the picture is shown. */
function readNumbers(tag: string, attribute: string): number[] {
  const [, value = ""] = new RegExp(`\\s${attribute}\\s*=\\s*["']([^"'%]*)["']`).exec(tag) ?? [];
  return (value.match(/-?[\d.]+/g) ?? []).map(Number);
}
