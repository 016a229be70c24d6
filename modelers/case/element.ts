import type { StencilSetJson } from "#diagram/stencilsets";
import {
  busEvents,
  createPageNamespace,
  type ModelerConfig,
  ModelerElement,
  type ModelerEvents,
} from "#modelers/frame";
import { iconFontRules } from "#modelers/icons";
import { layeredStyleSheet, type Raises } from "#modelers/kit";
import { caseKind, iconFamily } from "./case-kind.tsx";
import icons from "./icons.ts?icon-font";
import tokens from "./tokens.css?inline";

export const casePage = createPageNamespace(caseKind);

declare global {
  interface HTMLElementTagNameMap {
    "case-modeler": Raises<ModelerEvents> & CaseModelerElement;
  }
}

const styleSheet = layeredStyleSheet(iconFontRules(iconFamily, icons), tokens);

/** The modeler for CMMN cases. Each member here is a point in which its contract differs from the other modelers'. */
export class CaseModelerElement extends ModelerElement {
  constructor() {
    super(caseKind, casePage);
    const { pageGlobals } = this;
    this.shadowRoot?.adoptedStyleSheets.push(styleSheet);
    // The global outlives the element, and must not keep it.
    const self = new WeakRef(this);
    pageGlobals.lasting.add("$$").add("getNameSpacesFn");
    pageGlobals.set("$$", (...selectors: string[]) => [
      ...(self.deref()?.shadowRoot?.getElementById("modeler")?.querySelectorAll(selectors.join(", ")) ?? []),
    ]);
  }

  /** `null` before the start; afterwards `undefined` unless the host gave a stencil set. */
  override get paletteJSON(): StencilSetJson | null | undefined {
    return this.initialized ? (super.paletteJSON ?? undefined) : null;
  }

  /** `showAdvanced` alone decides between two tabs and one list of all properties. */
  override initialize(config?: Partial<ModelerConfig>): undefined {
    super.initialize({ ...config, showBasic: config?.showAdvanced ?? false });
  }

  /** With `null`, the dialog validates the model itself. */
  override showErrors(errors?: Parameters<ModelerElement["showErrors"]>[0]): void {
    if (errors === null) this.modeler?.run("validate");
    else super.showErrors(errors);
  }

  /** Has no effect after `unloadProcessModel`, until another model is assigned. */
  override resetUndoRedo(): void {
    if (casePage.eventBus.listeners[busEvents.EVENT_TYPE_UNDO_REDO_RESET]?.length) super.resetUndoRedo();
  }
}
