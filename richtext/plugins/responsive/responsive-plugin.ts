/*
 * Connects the viewport manager, the menu, the drag handle and a toolbar indicator to the editor.
 * Commands, keys and menu choices end in the manager, which sizes the content area and notifies
 * the plugin; the plugin then updates the indicator and triggers "viewportChanged". If a viewport
 * was applied, and not merely a new size measured, it also adapts the tables and renews the
 * handle. Digit keys and the menu discard a dragged width when they choose the fluid viewport,
 * while commands and arrow keys keep it.
 */
import type { HotkeyRecord } from "#richtext/core";
import { actAsButton, BasePlugin, createDivElement, createSpanElement } from "#richtext/ui";
import styles from "./responsive.css?inline";
import { ResponsiveMenu } from "./responsive-menu.ts";
import { ViewportManager } from "./viewport-manager.ts";
import { fixedWidthOf, type ViewportName, viewportNames, viewports } from "./viewports.ts";
import { WidthHandle } from "./width-handle.ts";

/**
 * For "mobile" this gives the keys "Ctrl+1" and the description "Mobile View".
 */
function hotkeyOf(name: ViewportName, icon: string): HotkeyRecord {
  const { digit, label, command } = viewports[name];
  return { keys: `Ctrl+${digit}`, description: `${label} View`, command, icon };
}

/** Previews the document at the widths of typical screens, or at a dragged width. */
export class ResponsivePlugin extends BasePlugin {
  /**
   * The command behind the menu looks the plugin up under this name, so a new name here needs the
   * same change there.
   */
  readonly name = "responsive";
  readonly hotkeys: HotkeyRecord[] = [
    hotkeyOf("mobile", "📱"),
    hotkeyOf("tablet", "📱"),
    hotkeyOf("desktop", "💻"),
    hotkeyOf("largeDesktop", "💻"),
    hotkeyOf("ultraWide", "💻"),
    hotkeyOf("responsive", "🔄"),
    { keys: "Ctrl+Alt+R", description: "Responsive Menu", command: "responsive", icon: "🔄" },
  ];
  /**
   * Public because the menu's command reaches it through the plugin. It reads the stored viewport
   * as soon as it is created, before the plugin is set up.
   */
  readonly viewportManager = new ViewportManager();
  #handle: WidthHandle | undefined;

  setViewport(name: ViewportName): void {
    this.viewportManager.setViewport(this.editor.getContainer(), name);
  }

  getCurrentViewport(): ViewportName {
    return this.viewportManager.getCurrentViewport();
  }

  getCurrentWidth(): number {
    return this.viewportManager.getCurrentWidth();
  }

  /** These classes are stored with the document. */
  adaptTablesToViewport(name: ViewportName): void {
    // For "mobile" a table gets "responsive-table" and "breakpoint-320" and loses the other
    // breakpoints. For the fluid viewport no fixed name matches, so all of these classes go.
    for (const { classList } of this.editor.getContainer().querySelectorAll(".html-editor-table")) {
      classList.toggle("responsive-table", name !== "responsive");
      for (const other of viewportNames) {
        const width = fixedWidthOf(other);
        if (width) classList.toggle(`breakpoint-${width}`, other === name);
      }
    }
  }

  /** Only the fluid viewport has the handle. */
  addResizeHandle(): void {
    // Removing first keeps it to one handle, and also clears it when the new viewport is a fixed
    // one.
    this.removeResizeHandle();
    if (this.getCurrentViewport() !== "responsive") return;
    this.#handle = new WidthHandle(this.editor, (width) => this.viewportManager.setCustomWidth(width));
  }

  removeResizeHandle(): void {
    this.#handle?.destroy();
    this.#handle = undefined;
  }

  protected setUp(): void {
    this.addStyles(styles);
    const manager = this.own(this.viewportManager);
    const menu = this.own(new ResponsiveMenu(this.editor, () => this.getCurrentViewport()));
    const resetFluidWidth = (name: ViewportName) => {
      if (name === "responsive") manager.forgetCustomWidth();
    };
    menu.onViewportChange(resetFluidWidth);
    // An editor that starts in the fluid viewport starts at full width. If a fixed viewport was
    // restored, the dragged width stays stored and returns when the user cycles to the fluid one.
    resetFluidWidth(this.getCurrentViewport());
    // Applied before the plugin listens to the manager, so loading a document does not rewrite the
    // stored classes of its tables.
    this.setViewport(this.getCurrentViewport());
    this.addResizeHandle();
    this.onDestroy(() => this.removeResizeHandle());

    const indicator = this.#addIndicator(() => menu.show());
    manager.onViewportChange((viewport, width, isResize) => {
      this.#fillIndicator(indicator);
      this.editor.triggerEvent("viewportChanged", { viewport, width });
      // Dragging the handle causes such size reports. Going on would destroy the handle, and with
      // it the drag in progress.
      if (isResize) return;
      this.adaptTablesToViewport(viewport);
      this.addResizeHandle();
    });

    const { signal } = this;
    this.editor
      .getDOMContext()
      .addEventListener("keydown", (event) => this.#handleKey(event, menu), { signal });
    // These commands go straight to the manager, so the fluid one brings back a dragged width.
    for (const name of viewportNames) this.on(viewports[name].command, () => this.setViewport(name));
    this.on("responsive", () => {
      this.editor.ensureEditorFocus();
      menu.show();
    });
  }

  #handleKey(event: KeyboardEvent, menu: ResponsiveMenu): void {
    const { editor } = this;
    // The path names the elements inside a shadow root too, where the event's target as seen from
    // outside would be the host element.
    const path = event.composedPath();
    // Elsewhere in the page the keys belong to the host.
    const isOwn = [editor.getContainer(), editor.getToolbar(), menu.getElement()].some(
      (part) => part && path.includes(part),
    );
    if (!event.ctrlKey || !isOwn) return;
    const { key, shiftKey, altKey } = event;
    const chosen = viewportNames.find((name) => viewports[name].digit === key);
    // Digits take the menu's way, so Ctrl+0 also resets a dragged width. The arrows call the
    // manager directly and keep it.
    if (chosen && !shiftKey && !altKey) menu.setActiveViewport(chosen);
    else if (key === "ArrowRight") this.viewportManager.nextViewport();
    else if (key === "ArrowLeft") this.viewportManager.previousViewport();
    else return;
    // Reached only when a key was used; all others keep what the browser does with them.
    event.preventDefault();
  }

  #addIndicator(open: () => void): HTMLElement {
    const indicator = createDivElement(
      "viewport-indicator flex items-center gap-2 px-3 py-1 bg-gray-100 rounded-lg text-sm font-medium text-gray-700 cursor-pointer hover:bg-gray-200 transition-colors",
    );
    indicator.title = this.t("Current viewport - Click to change");
    actAsButton(indicator, open);
    this.#fillIndicator(indicator);
    this.editor.getToolbar()?.append(this.own(indicator));
    return indicator;
  }

  /** A fixed viewport shows its nominal width, which the content area reaches only after its transition. */
  #fillIndicator(indicator: HTMLElement): void {
    const name = this.getCurrentViewport();
    const { icon, shortLabel } = viewports[name];
    // Only the content is replaced, so the element keeps its click action and its place in the
    // toolbar.
    indicator.replaceChildren(
      Object.assign(createSpanElement("viewport-icon"), { innerHTML: icon }),
      createSpanElement("viewport-label", this.t(shortLabel)),
      createSpanElement(
        "viewport-width text-xs text-gray-500",
        `${fixedWidthOf(name) ?? this.getCurrentWidth()}px`,
      ),
    );
  }
}
