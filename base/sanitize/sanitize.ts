import createDOMPurify, { type Config, type DOMPurify } from "dompurify";

const words = (text: string) => text.trim().split(/\s+/);

const richHtmlProfile = {
  ALLOWED_TAGS: words(`
    p br wbr span div strong em u s b i mark sup sub small del ins abbr cite q code pre h1 h2 h3 h4 h5 h6
    ul ol li dl dt dd table thead tbody tfoot tr td th caption colgroup col a img blockquote hr figure figcaption
    article aside details header footer main nav section summary address time`),
  ALLOWED_ATTR: words(`
    class id style title lang dir href target rel download src alt width height colspan rowspan headers scope
    align valign start type reversed datetime cite contenteditable`),
  ALLOWED_URI_REGEXP:
    /^(?:(?:(?:f|ht)tps?|mailto|tel|callto|sms|cid|xmpp):|[^a-z]|[a-z+.-]+(?:[^a-z+.:-]|$))/i,
  FORBID_TAGS: words("script style iframe embed object applet form input button select textarea base meta"),
  FORBID_ATTR: words("onerror onload onclick onmouseover onfocus onblur onchange onsubmit formaction action"),
} satisfies Config;

let purifier: DOMPurify | undefined;

/** The text without markup and with character references resolved. The result is plain text, not HTML. */
export function stripAllTags(text: unknown): string {
  const source = String(text ?? "");
  if (!/[<&]/.test(source)) return source;
  return getPurifier().sanitize(source, { ALLOWED_TAGS: [], RETURN_DOM_FRAGMENT: true })?.textContent ?? "";
}

/** Formatted text without scripts, form elements or editable regions. */
export function sanitizeRichHtml(html: unknown): string {
  return typeof html === "string" && html !== "" ? getPurifier().sanitize(html, richHtmlProfile) : "";
}

/** What a user of formatted text decides for itself. The allowed elements are the same for all. */
export interface RichHtmlRules {
  /** Tested against attribute values without their white space. */
  addresses: RegExp;
  /** No other `data-` attribute stays. */
  keepsDataAttribute(name: string, value: string): boolean;
}

/** Like `sanitizeRichHtml` with other rules. The nodes belong to an inert document until they are inserted. */
export function createRichHtmlSanitizer(rules: RichHtmlRules): (html: string) => DocumentFragment {
  const own = createPurifier();
  own.addHook("uponSanitizeAttribute", (element, attribute) => {
    const name = attribute.attrName;
    const value = element.getAttribute(name) ?? "";
    if (!name.startsWith("data-") || !rules.keepsDataAttribute(name, value)) return;
    attribute.forceKeepAttr = true;
    // The library would drop a value with "-->". Without a "<" it can open no tag, so it needn't see the value.
    if (!value.includes("<")) attribute.attrValue = "";
  });
  const profile = {
    ...richHtmlProfile,
    // Of details.
    ADD_ATTR: ["open"],
    ALLOWED_URI_REGEXP: rules.addresses,
    ALLOW_DATA_ATTR: false,
  };
  return (html) =>
    own.sanitize(html, { ...profile, RETURN_DOM_FRAGMENT: true }) ?? document.createDocumentFragment();
}

function getPurifier(): DOMPurify {
  purifier ??= createPurifier();
  return purifier;
}

/** A private instance, so that its hooks reach no other user of the library. */
function createPurifier(): DOMPurify {
  const created = createDOMPurify(window);
  // Comments go anyway. The library would drop their parent too, if its text has a "<" in front of a letter.
  created.addHook("beforeSanitizeElements", (node) => {
    if (node instanceof HTMLFormElement) return;
    for (const child of [...node.childNodes]) if (child instanceof Comment) child.remove();
  });
  created.addHook("afterSanitizeAttributes", (element) => {
    if (element.hasAttribute("contenteditable")) element.setAttribute("contenteditable", "false");
  });
  return created;
}
