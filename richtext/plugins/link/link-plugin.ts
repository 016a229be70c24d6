/*
 * Turns a selection into links, and changes or removes links already there. For a new link,
 * openModal offers the selected text as the anchor, the menu returns a record, and
 * handleLinkInsertion wraps the selected lines or inserts one new element. A right click on a link
 * in the editor leads through the context menu to editLink or removeLink. Inserted and edited
 * links both get their address and rel from attributesOf.
 */
import linkIcon from "@phosphor-icons/core/regular/link.svg?raw";
import editIcon from "@phosphor-icons/core/regular/pencil-simple.svg?raw";
import removeIcon from "@phosphor-icons/core/regular/trash.svg?raw";
import type { HotkeyRecord } from "#richtext/core";
import { selectedLines, wrapLines } from "#richtext/editing";
import { closestElement, isText, sanitizeLinkUrl, unwrap } from "#richtext/html";
import { BasePlugin, type ContextMenu, createLinkElement } from "#richtext/ui";
import styles from "./link.css?inline";
import { LinkMenu, type LinkRecord } from "./link-menu.ts";

/** Inserts links, and edits or removes them through their context menu. */
export class LinkPlugin extends BasePlugin {
  readonly name = "link";
  readonly hotkeys: HotkeyRecord[] = [
    { keys: "Ctrl+Alt+Z", description: "Insert link", command: "link", icon: "🔗" },
  ];
  #menu: LinkMenu | undefined;
  #contextMenu: ContextMenu | undefined;

  openModal(): void {
    this.editor.ensureEditorFocus();
    const lines = this.editor.getSelector().getRanges().flatMap(selectedLines);
    // Lines are joined by a blank and runs of whitespace shrink to one, so the lines "one" and
    // "two" give "one two". The same string is passed on for the later comparison, and it is
    // trimmed as the menu trims its fields, so an untouched anchor compares as equal.
    const selectedText = lines.join(" ").replace(/\s+/g, " ").trim();
    this.#menu?.show((link) => this.handleLinkInsertion(link, selectedText), { anchor: selectedText });
  }

  /** Replaces the selection. With its text unchanged, each line stays and gets a link of its own. */
  handleLinkInsertion(link: LinkRecord, selectedText: string): void {
    const { href, rel } = attributesOf(link);
    // An emptied anchor falls back to the selected text and so counts as unchanged below.
    const element = createLinkElement(
      link.anchor || selectedText,
      href,
      link.targetBlank ? "_blank" : "_self",
    );
    element.contentEditable = "false";
    if (link.title) element.title = link.title;
    if (rel) element.rel = rel;
    const selector = this.editor.getSelector();
    const [range, ...further] = selector.getRanges();
    // Only a single range is trimmed. Several ranges stay as they are, and those after the first
    // go to wrapLines.
    if (range && further.length === 0) selector.select(withoutOuterBlanks(range));
    // The clone is shallow and so leaves out the text, because each line brings its own content.
    // Two selected lines get two links with the same attributes.
    const createLink = () => element.cloneNode() as HTMLElement;
    const isUnchanged = element.textContent === selectedText;
    // Equal texts are not enough: with only a caret both are empty, but there is no line to wrap,
    // so a new element is inserted instead.
    const isWrapped = isUnchanged && selector.getRanges().flatMap(selectedLines).length > 0;
    if (isWrapped) this.editor.edit((selected) => void wrapLines(selected, createLink, further));
    else {
      // Nobody would find a link without a text.
      element.textContent ||= link.url;
      this.editor.insertContent(element);
    }
  }

  editLink(element: HTMLElement): void {
    // The attribute, since the property would turn "#part" into an address of this page.
    const attribute = (name: string) => element.getAttribute(name) ?? "";
    // Trimmed like the menu's fields, or a link with a blank at its edge would look changed and
    // lose its formats.
    const anchor = element.textContent.trim();
    const save = (link: LinkRecord) => {
      // Empty strings are assigned too, so clearing the title or unticking an option overwrites
      // the earlier value.
      Object.assign(element, attributesOf(link), {
        title: link.title,
        target: link.targetBlank ? "_blank" : "",
      });
      // An unchanged text keeps its formats and images.
      const isUnchanged = link.anchor === anchor && (anchor !== "" || element.firstElementChild);
      // A deleted anchor gives way to the address. A link with no text and no child element gets
      // the address as well, while one that holds only an image keeps it.
      if (!isUnchanged) element.textContent = link.anchor || link.url;
    };
    this.#menu?.show(save, {
      url: attribute("href"),
      anchor,
      title: element.title,
      nofollow: attribute("rel").includes("nofollow"),
      targetBlank: attribute("target") === "_blank",
    });
  }

  removeLink(element: HTMLElement): void {
    unwrap(element);
  }

  handleContextMenu(event: MouseEvent): void {
    const link = closestElement(event.target, "a");
    // Anywhere but on a link within the editor's content, the browser's own menu is left to open.
    if (!link || !this.editor.getContainer().contains(link)) return;
    event.preventDefault();
    this.#contextMenu?.show(link, event.clientX, event.clientY);
  }

  protected setUp(): void {
    this.addStyles(styles);
    this.#menu = this.own(new LinkMenu(this.editor));
    this.#contextMenu = this.createMenu(
      [
        {
          label: this.t("Edit"),
          icon: editIcon,
          iconPosition: "right",
          hotkey: "S",
          onClick: (link) => this.editLink(link),
        },
        { type: "divider" },
        {
          label: this.t("Remove"),
          icon: removeIcon,
          iconPosition: "right",
          hotkey: "D",
          onClick: (link) => this.removeLink(link),
        },
      ],
      { orientation: "horizontal" },
    );
    this.addButton({ icon: linkIcon, title: this.t("Insert Link"), onClick: () => this.openModal() });
    // The hotkey's command has this name, so it takes the same path as the button.
    this.on("link", () => this.openModal());
    this.listen("contextmenu", (event) => this.handleContextMenu(event));
  }
}

/** A double click may select the blank after a word, which has to stay in the line. */
function withoutOuterBlanks(range: Range): Range {
  // Both loops move only the offset within one text node, so these two stay valid throughout. For
  // "ab " selected whole, the end goes from 3 to 2. At the node's edge charAt returns an empty
  // string, which stops the loop, and a selection of blanks alone ends up collapsed.
  const { startContainer: start, endContainer: end } = range;
  while (!range.collapsed && isText(start) && /\s/.test(start.data.charAt(range.startOffset)))
    range.setStart(start, range.startOffset + 1);
  while (!range.collapsed && isText(end) && /\s/.test(end.data.charAt(range.endOffset - 1)))
    range.setEnd(end, range.endOffset - 1);
  return range;
}

function attributesOf({ url, nofollow, targetBlank }: LinkRecord): { href: string; rel: string } {
  const relations = [nofollow && "nofollow", targetBlank && "noopener noreferrer"];
  return { href: withScheme(sanitizeLinkUrl(url)) || "#", rel: relations.filter(Boolean).join(" ") };
}

/** Without one, a typed "www.…", "….com" or mail address would lead to a page beside the document. */
const withScheme = (address: string) =>
  address
    .replace(/^(?:www\.|[\w.-]+\.(?:com|net|org)(?![^/?#]))/i, "https://$&")
    .replace(/^[^\s/?#:]+@/, "mailto:$&");
