import { type ControlStyles, ControlsRenderer } from "#forms/controls";
import { type DesignControl, ExportJsonToRuntime } from "#forms/definition";
import type { ValueChange } from "#forms/items";
import type { ThemeInformation } from "#forms/themes";
import { DesignerElementBase } from "../../base/index.ts";
import type { ControlElement, ItemManagerHelper } from "../../services/index.ts";
import base from "./design-time-element.css?inline";

/** A change that the user made, as opposed to one of undo, redo or a change of locale. */
export interface Edit {
  path: string;
  oldValue: unknown;
  controlId: string;
  transactionId: string;
}

export function toEdit([path, oldValue, , controlId, isUndoRedo, transactionId]: ValueChange):
  | Edit
  | undefined {
  return transactionId && !isUndoRedo ? { path, oldValue, controlId, transactionId } : undefined;
}

/** The base of every element on the canvas: it draws one control of the design, and follows its changes. */
export class DesignTimeElement extends DesignerElementBase implements ControlElement {
  static override readonly observedAttributes = ["data-theme", "data-current-form-locale"];
  static override styles: readonly ControlStyles[] = [{ base }];

  /** The live record. A creator may leave it out: it then is the one of the element's id. */
  declare config: DesignControl;

  readonly isContainer: boolean = false;

  #pendingUpdate: Promise<void> | undefined;

  /** A copy that is shown during a drag. It isn't registered and changes nothing. */
  get isVirtualControl(): boolean {
    return this.hasAttribute("data-virtual-control-id");
  }

  get elementId(): string {
    return this.dataset.virtualControlId ?? this.id;
  }

  get dataCurrentFormLocale(): string {
    return this.dataset.currentFormLocale ?? this.context.formClientAPIService.getCurrentFormLocale();
  }

  protected get helper(): ItemManagerHelper {
    return this.context.itemManagerHelper;
  }

  override connectedCallback(): void {
    const config = this.config ?? this.helper.getConfig(this.elementId);
    if (!config) throw new Error(`The design has no control ${this.elementId}`);
    this.config = config;
    if (!this.isVirtualControl) this.#register();
    super.connectedCallback();
    this.changeLocale();
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.context.componentRegister.unregisterForIncomingRequests(this, this.id);
  }

  /** Rendering passes the change on to the children. */
  override attributeChangedCallback(name: string, oldValue: string | null, newValue: string | null): void {
    super.attributeChangedCallback(name, oldValue, newValue);
    if (name !== "data-current-form-locale" || this.signal.aborted || oldValue === newValue) return;
    this.update();
    this.changeLocale();
  }

  /** Loads the texts that the design doesn't hold: on connecting, and for another form locale. */
  protected changeLocale(): void {}

  async propertyChanged(...change: ValueChange): Promise<void> {
    await this.requestUpdate();
    const edit = toEdit(change);
    if (edit) await this.edited(edit);
  }

  /** Records what follows from an edit of this control, in the edit's transaction. */
  protected edited(_edit: Edit): void | Promise<void> {}

  /** For an element that shows options, currency or masking. They belong to the property, which has no element. */
  protected followProperties(signal: AbortSignal): void {
    const afterValueChangeCallback = (...[, , , itemId]: ValueChange) => {
      if (itemId.startsWith("sch-") && this.config.runtime.propertyPath) void this.requestUpdate();
    };
    this.helper.addHooks({ afterValueChangeCallback }, signal);
  }

  /** Renders once for all changes that are made in one go. */
  requestUpdate(): Promise<void> {
    this.#pendingUpdate ??= Promise.resolve().then(() => {
      this.#pendingUpdate = undefined;
      this.update();
    });
    return this.#pendingUpdate;
  }

  override getTooltipText(_element: Element): string {
    return this.config.runtime.tooltip;
  }

  /** Border, corners and background, as the filled-in form has them. */
  protected get frameStyle(): string {
    const { backgroundColor, border, borderRadius } = ExportJsonToRuntime.getJsonForControl(this.config);
    return new ControlsRenderer().getFrameStyle({ backgroundColor, border, borderRadius });
  }

  protected override get themeSettings() {
    return { type: this.config.runtime.type, themes: (this.config.runtime.themes ?? {}) as ThemeInformation };
  }

  /** The canvas and the ghost copies have no design-time element around them to inherit from. */
  protected override get declaresAllVariables(): boolean {
    return !((this.getRootNode() as ShadowRoot).host instanceof DesignTimeElement);
  }

  protected override applyTheme(): void {
    if (this.declaresAllVariables)
      this.defaultThemeInformation = this.context.themes.getThemes(this.dataTheme);
    super.applyTheme();
  }

  /** A control that gets a new element, by another type or parent, stays selected. */
  #register(): void {
    const register = this.context.componentRegister;
    register.registerForIncomingRequests(this, this.id);
    const selected = register.focusTree[register.selectedIds.indexOf(this.id)];
    if (selected instanceof DesignTimeElement && selected !== this) register.registerFocusElement(this);
  }
}
