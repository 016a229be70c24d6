import createDOMPurify, { type DOMPurify } from "dompurify";

let svgPurifier: DOMPurify | undefined;

/**
 * A drawing without scripts, links, animations or references to other files. Its styles stay, and so do
 * references within it and images that it embeds. Show it in a shadow root, or its rules apply to the page.
 */
export function sanitizeSvg(svg: string): SVGSVGElement | undefined {
  svgPurifier ??= createSvgPurifier();
  const fragment = svgPurifier.sanitize(svg, {
    USE_PROFILES: { svg: true, svgFilters: true },
    ADD_TAGS: ["use"],
    FORBID_TAGS: ["a", "animatecolor", "animatemotion", "animatetransform"],
    RETURN_DOM_FRAGMENT: true,
  });
  return fragment?.querySelector("svg") ?? undefined;
}

/** Rules whose only addresses are references within the document and embedded data. */
export function sanitizeSvgStyle(style: string): string {
  const cleaned = style.replace(/\\|@import[^;]*|image-set\(|url\((?!\s*["']?(?:#|data:))[^)]*\)?/gi, "");
  return cleaned === style ? style : sanitizeSvgStyle(cleaned);
}

function createSvgPurifier(): DOMPurify {
  const created = createDOMPurify(window);
  created.addHook("afterSanitizeElements", (node) => {
    if (node instanceof SVGStyleElement) node.textContent = sanitizeSvgStyle(node.textContent);
  });
  created.addHook("uponSanitizeAttribute", (_, attribute) => {
    const { attrName, attrValue } = attribute;
    if (/href$/.test(attrName)) attribute.keepAttr = /^(?:#|data:image\/)/.test(attrValue);
    else attribute.attrValue = sanitizeSvgStyle(attrValue);
  });
  return created;
}
