/*
 * Builds a popup with one button for each viewport and applies the one that is clicked. A choice
 * runs through the registered listeners, then through a command that reaches the viewport manager
 * by way of the editor's plugins, and then back into the menu's own display. The menu stores no
 * active viewport: it asks the callback it was given whenever it redraws.
 */
import type { HtmlEditor } from "#richtext/core";
import {
  createButtonElement,
  createDivElement,
  createParagraphElement,
  createSpanElement,
  createTaggedElement,
  EditorPopup,
} from "#richtext/ui";
import { SetViewportCommand } from "./viewport-manager.ts";
import { fixedWidthOf, type ViewportName, viewportNames, viewports } from "./viewports.ts";

const buttonLook = "viewport-btn w-full p-4 border-2 rounded-lg transition-all duration-200";
/**
 * The two looks exclude each other. The class attribute is written anew on each refresh, so a
 * class added to a button elsewhere would be lost.
 */
const activeLook = "border-blue-500 bg-blue-50 shadow-md";
const inactiveLook = "border-gray-200 hover:border-blue-300 hover:shadow-sm";

/** The popup that offers the viewports. */
export class ResponsiveMenu {
  readonly #popup: EditorPopup;
  readonly #summary = createSpanElement("text-sm text-gray-500");
  /**
   * Filled while the constructor creates the buttons, and read on refresh to mark the active one.
   */
  readonly #buttons = new Map<ViewportName, HTMLElement>();
  readonly #listeners: ((name: ViewportName) => void)[] = [];

  constructor(
    private readonly editor: HtmlEditor,
    readonly getActiveViewport: () => ViewportName,
  ) {
    const header = createDivElement("flex items-center justify-between");
    header.append(createSpanElement("font-semibold", editor.t("Select Viewport")), this.#summary);
    const grid = createDivElement("grid grid-cols-2 gap-4");
    // The buttons have no look yet at this point; they get it from the refresh that comes before
    // the popup is shown.
    grid.append(...viewportNames.map((name) => this.#createButton(name)));
    const content = createDivElement("p-6 space-y-6");
    content.append(header, grid, this.#createTips());
    this.#popup = new EditorPopup(editor, {
      title: editor.t("Responsive View"),
      className: "responsive-menu",
      items: [{ type: "custom", id: "responsive-content", content }],
    });
  }

  show(): void {
    // Commands and arrow keys change the viewport without going through this menu, so its marks
    // can be out of date until now.
    this.#refresh();
    this.#popup.show();
  }

  /**
   * Lets the plugin tell whether a key was pressed inside the popup.
   */
  getElement(): HTMLElement {
    return this.#popup.getElement();
  }

  /** The listener hears of a choice before it is applied. */
  onViewportChange(listener: (name: ViewportName) => void): void {
    this.#listeners.push(listener);
  }

  /**
   * The order matters: a listener may drop the stored custom width, and applying the fluid
   * viewport reads that width. Were the command run first, the old width would come back once
   * more. The refresh comes last because it reads the viewport that the command has set.
   */
  setActiveViewport(name: ViewportName): void {
    for (const listener of this.#listeners) listener(name);
    new SetViewportCommand(this.editor, name).execute();
    this.#refresh();
  }

  destroy(): void {
    this.#popup.destroy();
  }

  #refresh(): void {
    const active = this.getActiveViewport();
    // For the mobile viewport this reads "Mobile (320px)" when the label is not translated.
    this.#summary.textContent = `${this.editor.t(viewports[active].label)} (${this.#sizeOf(active)})`;
    for (const [name, button] of this.#buttons) {
      button.className = `${buttonLook} ${name === active ? activeLook : inactiveLook}`;
      button.ariaPressed = String(name === active);
    }
  }

  #createButton(name: ViewportName): HTMLElement {
    const { label, description, icon, digit } = viewports[name];
    const button = createButtonElement("", () => {
      this.setActiveViewport(name);
      this.#popup.hide();
    });
    button.dataset.viewport = name;
    const picture = Object.assign(createSpanElement("viewport-picture"), { innerHTML: icon });
    // Appended after the icon is set, as writing innerHTML replaces all children.
    picture.append(createSpanElement("viewport-screen"));
    button.append(
      picture,
      createSpanElement("font-semibold", this.editor.t(label)),
      createSpanElement("text-sm text-gray-600", this.#sizeOf(name)),
      createSpanElement("text-xs text-gray-500", this.editor.t(description)),
      createSpanElement("text-xs text-gray-500 font-mono", `Ctrl+${digit}`),
    );
    this.#buttons.set(name, button);
    return button;
  }

  #createTips(): HTMLElement {
    const { editor } = this;
    const tips = [
      editor.t("• Use hotkeys for quick switching"),
      editor.t("• Responsive mode allows manual resizing"),
      editor.t("• Viewport state is saved automatically"),
      editor.t("• Tables adapt automatically to viewport size"),
    ];
    const panel = createDivElement("p-4 rounded-lg bg-gray-50 text-sm");
    panel.append(
      createTaggedElement("h4", "font-semibold mb-1", editor.t("Tips")),
      ...tips.map((tip) => createParagraphElement("text-gray-600", tip)),
    );
    return panel;
  }

  /**
   * Gives "320px" for the mobile viewport, and the translated word "Fluid" for the one without a
   * fixed width.
   */
  #sizeOf(name: ViewportName): string {
    const width = fixedWidthOf(name);
    return width ? `${width}px` : this.editor.t("Fluid");
  }
}
