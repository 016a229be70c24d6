/*
 * Lets the user pick a color in a popup and hands it to a callback. A click on a swatch only puts
 * its color into the field; the Apply button passes the current color to `selectColor`, which
 * remembers it in `localStorage`, closes the popup and calls back. The popup is built once, in the
 * constructor, and can be shown many times, each time with a new callback. `destroy` ends its
 * life.
 */
import type { HtmlEditor } from "#richtext/core";
import {
  createButtonElement,
  createDivElement,
  createTaggedElement,
  EditorPopup,
  type PopupItem,
} from "#richtext/ui";

const DefaultColorPalette = `#000000 #FFFFFF #FF0000 #00FF00 #0000FF #FFFF00 #FF00FF #00FFFF
  #808080 #800000 #808000 #008000 #800080 #008080 #000080 #FFA500`.split(/\s+/);

const storageKey = "html-editor-recent-colors";
const maxRecentColors = 8;

/** A diagnostics hook that a host page may supply. */
interface TrackingPage {
  __resourceTracker?: {
    trackObject?(object: object, kind: string, details: object): unknown;
    untrackObject?(id: unknown): void;
  };
}

/** A popup with the recent colors as they were when it was built, a palette and a field for any other color. */
export class ColorPicker {
  /** Newest first. */
  private recentColors = loadRecentColors();
  readonly #popup: EditorPopup;
  readonly #trackerId: unknown;
  /**
   * Mirrors the popup's color field, since Apply reads this and not the field. Both start with the
   * same value.
   */
  #color = "#000000";
  #onSelect: ((color: string) => void) | undefined;

  constructor(editor: HtmlEditor, title: string) {
    this.#trackerId = (window as TrackingPage).__resourceTracker?.trackObject?.(this, "ColorPicker", {
      title,
    });
    // The field initializers have run by now, so the stored colors are loaded. With none, the grid
    // is left out, heading included.
    const recent = this.#createGrid("recent-colors", editor.t("Recent Colors"), this.recentColors);
    this.#popup = new EditorPopup(editor, {
      title,
      className: "color-picker",
      items: [
        ...(this.recentColors.length > 0 ? [recent] : []),
        this.#createGrid("default-colors", editor.t("Default Colors"), DefaultColorPalette),
        {
          type: "color",
          id: "custom-color",
          value: this.#color,
          onChange: (color) => {
            this.#color = String(color);
          },
        },
      ],
      buttons: [
        { label: editor.t("Apply"), variant: "primary", onClick: () => this.selectColor(this.#color) },
      ],
    });
  }

  /** `onSelect` is called at most once, after the popup has closed. */
  show(onSelect: (color: string) => void): void {
    // Replaces a callback still waiting from an earlier call.
    this.#onSelect = onSelect;
    this.#popup.show();
  }

  selectColor(color: string): void {
    // A color already in the list keeps its place. The comparison is exact, so `#ff0000` and
    // `#FF0000` count as two colors. The empty text is passed on but not remembered.
    if (color !== "" && !this.recentColors.includes(color)) {
      this.recentColors = [color, ...this.recentColors].slice(0, maxRecentColors);
      saveRecentColors(this.recentColors);
    }
    // The callback is taken out before anything else runs, so a second call finds none. It runs
    // last, when the popup no longer stands in the way of the editor.
    const onSelect = this.#onSelect;
    this.#onSelect = undefined;
    this.#popup.hide();
    onSelect?.(color);
  }

  destroy(): void {
    // Compares with null rather than testing for truth, because a tracker may hand out 0 as an id.
    if (this.#trackerId != null) (window as TrackingPage).__resourceTracker?.untrackObject?.(this.#trackerId);
    this.#onSelect = undefined;
    this.#popup.destroy();
  }

  #createGrid(id: string, heading: string, colors: string[]): PopupItem {
    const grid = createDivElement("grid grid-cols-8 gap-2");
    grid.append(...colors.map((color) => createColorButton(color, () => this.#choose(color))));
    const content = createDivElement();
    content.append(createTaggedElement("h3", "text-sm font-medium text-gray-700 mb-2", heading), grid);
    return { type: "custom", id, content };
  }

  /**
   * Sets the color itself as well as the field, so Apply doesn't depend on whether `setValue`
   * triggers `onChange`.
   */
  #choose(color: string): void {
    this.#color = color;
    this.#popup.setValue("custom-color", color);
  }
}

function createColorButton(color: string, onClick: () => void): HTMLElement {
  const button = createButtonElement(color, onClick);
  button.className = "color-button w-8 h-8 rounded-lg border border-gray-200 overflow-hidden relative group";
  button.title = button.dataset.color = color;
  if (color.toLowerCase() === "#ffffff")
    button.append(createDivElement("absolute inset-0 border border-gray-200 rounded-lg"));
  const swatch = createDivElement("absolute inset-0");
  swatch.style.backgroundColor = color;
  button.append(
    swatch,
    createDivElement("absolute inset-0 opacity-0 group-hover:opacity-10 bg-black transition-opacity"),
  );
  return button;
}

function loadRecentColors(): string[] {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(storageKey) ?? "[]");
    // The storage may hold anything: a value that isn't an array counts as empty, entries other
    // than strings are dropped, and text that isn't JSON ends in the `catch`. The list isn't
    // shortened here, only when a new color is added.
    return Array.isArray(stored) ? stored.filter((color) => typeof color === "string") : [];
  } catch (error) {
    console.error("Failed to load recent colors:", error);
    return [];
  }
}

/** A full or blocked storage doesn't keep the color from being applied. */
function saveRecentColors(colors: string[]): void {
  try {
    localStorage.setItem(storageKey, JSON.stringify(colors));
  } catch (error) {
    console.error("Failed to save recent colors:", error);
  }
}
