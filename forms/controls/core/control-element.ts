import { afterRelease, ignoreStrayClicks, isButtonPressed } from "#base/clicks";
import { printWholeTexts } from "#base/print";
import { messageOf } from "#base/result";
import { scriptFolder } from "#base/strings";
import type {
  CommandData,
  CommandHandler,
  CommonConfig,
  Option,
  PropertyErrors,
  RequestHandler,
  RequestPayload,
  ResponseData,
  RuntimeCommand,
  RuntimeResponse,
  SystemConfig,
  ValueAnswer,
} from "#forms/protocol";
import type { ThemeInformation } from "#forms/themes";
import { assignBindings } from "./bindings.ts";
import type { ControlConfig } from "./config.ts";
import { ConfiguredElement } from "./configured-element.ts";
import {
  containerSelector,
  controlSelector,
  descendantControls,
  getHostControl,
  getTopContainer,
  isControl,
} from "./control-tree.ts";
import type { ChildControl } from "./controls-renderer.ts";
import { ErrorDisplay } from "./error-display.ts";
import { composeErrorMessage } from "./error-wording.ts";
import { OwnLocalization, setPageLocale } from "./localization.ts";
import { SCROLLED_EVENT } from "./popup-placer.ts";
import { RuntimeMessageHelper } from "./runtime-message-helper.ts";
import { Tooltips } from "./tooltips.ts";

/** The base of every `qz5mc-` element: its life cycle, and its conversation with the item manager over the form's bus. */
export class ControlElement<Config extends ControlConfig = ControlConfig> extends ConfiguredElement<Config> {
  static readonly observedAttributes: string[] = [
    ...["data-item-id", "data-source", "data-read-only", "data-disabled", "data-locale", "data-theme"],
    ...["data-number-of-pages", "data-narrow", "data-nr-repeat"],
  ];

  /** Only on a top container. */
  tooltips: Tooltips | undefined;
  isRootFormContainer = false;
  isPopupOpen = false;
  /** Empty while the control shows no error. `ErrorDisplay` sets it. */
  errorMessage = "";
  /** Settles when the first data after connecting shows, and the control can take the focus. */
  loaded: Promise<void> = Promise.resolve();
  /** Settles when a text that was typed and left has become a choice, or has turned out to be none. */
  choosing: Promise<void> | undefined;
  /** No value has arrived yet, and the last request for it has failed. */
  protected isValueUnknown = false;

  /** The parent node at connecting, then the shadow roots around it. */
  #ancestors: ParentNode[] = [];
  #connection: AbortController | undefined;
  #isStarted = false;
  #shownError = "";
  /** A host may hide the element too, such as the pane of another tab. */
  #errors: PropertyErrors | undefined;
  #isHiddenByRule = false;
  #latestLoad = 0;
  #hasValue = false;

  /** Loads the control's data and renders it: on connecting, for another item, and for a "rebind" command. */
  getInitialData?(isRebind: boolean): Promise<void>;
  /** Opens a closed popup and closes an open one. */
  openDrop?(): unknown;
  processMultiplePropertyPaths?(command: RuntimeCommand): unknown;
  /** For a control that shows values of other items than its own: one of them has a new value. */
  otherItemChanged?(itemId: string): unknown;
  deleteRow?(rowIndex: string): unknown;
  numberOfPagesChanged?(count: string): void;
  childVisibilityChanged?(): void;
  /** Opens the pane that is `child`. */
  openPane?(child: Element): void;
  /** Gives what goes to the first error in a part that is no control at present, such as a label. */
  findErrorInParts?(): (() => unknown) | undefined;
  focusHandler?(control: ControlElement): void;
  setFocusClass?(): void;
  removeFocusClass?(): void;

  constructor() {
    super();
    // These events stop at the shadow root that holds both of their ends, so each control listens for itself.
    for (const type of ["mouseover", "focusin"])
      this.shadowRoot.addEventListener(type, (event) => this.mouseOverChanged(event));
    this.shadowRoot.addEventListener("focusout", () => this.removeTooltip());
    this.shadowRoot.addEventListener("focusin", (event) => {
      if (this.#isOwnEvent(event)) getTopContainer(this)?.focusHandler?.(this);
    });
    this.shadowRoot.addEventListener("scroll", announceScroll, true);
  }

  /** From where events still reach the containers when the control has left the page, such as with its grid row. */
  get connectedAncestor(): ParentNode | undefined {
    return this.#ancestors.find((node) => node.isConnected);
  }

  /** Aborts when the control leaves the page: for listeners outside its own tree, timers and observers. */
  get signal(): AbortSignal {
    if (!this.isConnected) return AbortSignal.abort();
    this.#connection ??= new AbortController();
    return this.#connection.signal;
  }

  /**
   * Makes this element the root of a form and returns the entry for commands. Without a send function it makes
   * a secondary root, whose creator gives it the form's bus.
   */
  async initialize(
    sendMessageToFormClient: RequestHandler | undefined,
    dataSource: string,
    systemConfig: SystemConfig = {},
    localisationFolder = scriptFolder,
    defaultThemeInformation: ThemeInformation = {},
    commonConfig: CommonConfig = {},
  ): Promise<CommandHandler | undefined> {
    this.ownDataSource = dataSource;
    this.makeTopContainer(defaultThemeInformation);

    const strings = this.stringLocalizationHelper;
    strings.setLocalisationFolder(localisationFolder);
    const own = systemConfig.hasOwnLocale ? new OwnLocalization(systemConfig) : undefined;
    await (own ? own.loadStrings(this.dataset.locale) : setPageLocale(systemConfig));
    if (!sendMessageToFormClient) return undefined;

    const bus = new RuntimeMessageHelper(sendMessageToFormClient, own);
    this.qz5SingletonSendMessageHelper = bus;
    Object.assign(this.qz5SingletonControlsHelper, own ? { commonConfig } : { systemConfig, commonConfig });
    return (command) => bus.messageReceivedFromFormClient(command);
  }

  /** From now on the element declares the theme's variables and is the frame of popups and tooltips. */
  makeTopContainer(defaultThemeInformation: ThemeInformation): void {
    if (!this.isTopContainer) ignoreStrayClicks(this);
    this.defaultThemeInformation = defaultThemeInformation;
    this.isRootFormContainer = this.isTopContainer = true;
    this.tooltips ??= new Tooltips(this);
    // The transform makes it the containing block of fixed elements.
    Object.assign(this.style, { transform: "translate(0px, 0px)", overflow: "auto" });
  }

  connectedCallback(): void {
    const host = this.getParentHost();
    const bindings = this.getAttribute("data-qz5");
    this.#ancestors = [this.parentNode as ParentNode, ...(host ? [host.shadowRoot, ...host.#ancestors] : [])];
    this.qz5SingletonSendMessageHelper ??= host?.qz5SingletonSendMessageHelper;
    if (host && bindings && !this.hasConfig) assignBindings(this, host, bindings);
    if (!host) printWholeTexts(() => findInputs(this), this.signal);
    this.#start();
  }

  disconnectedCallback(): void {
    this.#isStarted = false;
    this.#connection?.abort();
    this.#connection = undefined;
    this.discardPendingLoads();
    this.qz5SingletonSendMessageHelper?.unregisterForIncomingRequests(this);
    this.qz5SingletonControlsRenderHelper.clearControlReferences(this.dataSource);
    this.tooltips?.removeTooltip();
    if (this.errorMessage) ErrorDisplay.hideErrorMessage(this.shadowRoot, this.connectedAncestor);
    this.detached();
  }

  /**
   * Stores what is being typed in this control or below it, as leaving the field would; the user can type on.
   * The value is sent when the call returns, and the promise waits for the answer.
   * @param keepsTyping whether the field's errors wait until the user leaves it
   */
  async commitTypedText(keepsTyping = false): Promise<void> {
    const focused = this.shadowRoot.activeElement;
    if (isControl(focused)) await focused.commitTypedText(keepsTyping);
  }

  /** Releases what `signal` doesn't. The control may be connected again. */
  protected detached(): void {}

  /** Rendering passes the change on to the children. */
  async attributeChangedCallback(
    name: string,
    oldValue: string | null,
    newValue: string | null,
  ): Promise<void> {
    if (name === "data-number-of-pages") return this.numberOfPagesChanged?.(newValue ?? "");
    if (!this.#isStarted || oldValue === newValue) return;
    if (name === "data-item-id" || name === "data-source") {
      if (name === "data-source") this.ownDataSource = undefined;
      this.isDisabledByRule = undefined;
      if (this.#isHiddenByRule) this.show();
      this.hideError();
      this.itemChanged();
      this.#start();
    } else if (name === "data-theme") {
      this.themeChanged();
    } else if (name === "data-locale") {
      if (this.isTopContainer) await this.loadStrings(oldValue ?? "en");
      if (this.#errors) this.#showErrors(this.#errors);
      this.changeLocale();
    } else {
      if (name === "data-nr-repeat" && this.config.id) this.id = this.getID();
      // The form has become read-only or disabled, which its fields don't know before it renders.
      if (newValue === "true") void this.commitTypedText();
      this.update();
    }
  }

  /** The control is about to show another item: drops what belongs to the old one, such as typed text. */
  protected itemChanged(): void {}

  changeLocale(): void {
    this.update();
  }

  /** The error message to render. It stays while a button is pressed. */
  protected get shownError(): string {
    if (this.errorMessage !== this.#shownError && isButtonPressed()) afterRelease(this.#showError);
    else this.#shownError = this.errorMessage;
    return this.#shownError;
  }

  readonly #showError = () => this.update();

  /** Called by `ErrorDisplay` after it has changed `errorMessage`. */
  errorChanged(): void {
    this.update();
  }

  getParentHost(): ControlElement | undefined {
    return getHostControl(this);
  }

  getAllContainers(): ControlElement[] {
    return [...this.shadowRoot.querySelectorAll<ControlElement>(containerSelector)];
  }

  getAllControls(): ControlElement[] {
    return [...this.shadowRoot.querySelectorAll<ControlElement>(controlSelector)];
  }

  /** The control with the id `<id>` or `<id>_<suffix>`, at any depth. */
  getComponentModel(id: string, suffix?: string | number | null): ControlElement | undefined {
    const wanted = this.qz5SingletonControlsHelper.isEmptyField(suffix) ? id : `${id}_${suffix}`;
    if (this.id === wanted) return this;
    for (const control of descendantControls(this)) if (control.id === wanted) return control;
    return undefined;
  }

  protected renderControl(child: ChildControl): unknown {
    return this.qz5SingletonControlsRenderHelper.renderControl(this, child);
  }

  /** Sends a request for this control and gives the answer's data. A failure shows as the control's error. */
  async sendMessage(payload: RequestPayload, transactionId?: string): Promise<ResponseData | undefined> {
    return (await this.#request(payload, transactionId))?.data;
  }

  /** Asks for the value, and applies the errors and rule results of the answer. Nothing if it is out of date. */
  async getProp(
    withOptions: boolean,
    withErrors: boolean,
    isRebind: boolean,
  ): Promise<ValueAnswer | undefined> {
    const load = ++this.#latestLoad;
    const { itemId } = this;
    const answer = await this.#request({
      event: "pre-render",
      type: "getProp",
      withOptions,
      withErrors,
      isRebind,
    });
    // A rebind that overtakes the first load brings no rule results of its own.
    if (answer?.ruleResults?.length && itemId === this.itemId)
      await this.processRuleResults(answer.ruleResults);
    if (load !== this.#latestLoad) return undefined;
    this.#hasValue ||= answer !== null;
    this.isValueUnknown = !this.#hasValue;
    if (answer?.data?.action !== "setValue") return undefined;
    if (withErrors && answer.data.errors) this.#showErrors(answer.data.errors);
    return answer.data;
  }

  /** For a control that shows no value: rules can still address it by its property path. */
  protected async loadRuleResults(isRebind: boolean): Promise<void> {
    if (this.config.propertyPath && !isRebind) await this.getProp(false, false, false);
  }

  /** Makes answers to earlier `getProp` requests count as out of date. */
  protected discardPendingLoads(): void {
    this.#latestLoad++;
  }

  /** Asks for the options; `value` is a search text. Nothing for a control without a property, or on failure. */
  async getOptions(
    isRebind = false,
    value?: string,
  ): Promise<{ options: Option[]; isDictionary?: boolean } | undefined> {
    if (!this.config.propertyPath) return undefined;
    const search = value === undefined ? {} : { value };
    const data = await this.sendMessage({ event: "openDrop", withOptions: true, isRebind, ...search });
    return data?.action === "setOptions" ? data : undefined;
  }

  async formatValue(propertyPath: string, value: unknown, dataType: string): Promise<unknown> {
    const { locale, systemConfig } = this.numberLocalizationHelper;
    const data = { propertyPath, value, dataType, locale, systemConfig };
    return (await this.sendMessage({ event: "formatDisplayValue", data }))?.value ?? value;
  }

  async processRuleResults(ruleResults: readonly CommandData[]): Promise<void> {
    for (const result of ruleResults) await this.processMessage(result);
  }

  /** Applies a command that addresses this control. */
  async processMessage(command: CommandData): Promise<void> {
    const { type, innerPropertyPath, rowIndex, repeatIndex, errorCollection = [], causes } = command;
    switch (type) {
      case "rebind":
        // Hidden first, since the answer brings the errors that still hold.
        this.hideError();
        return await this.getInitialData?.(command.propertyPath !== "*");
      case "validate":
        return this.#showErrors({ errorCollection, causes, repeatIndex });
      case "clearErrors":
        if (typeof repeatIndex !== "number" || this.showsErrorsOf(repeatIndex)) this.hideError();
        return;
      case "deleteRow":
        return void (await this.deleteRow?.(rowIndex ?? ""));
      case "hide":
      case "show":
      case "enable":
      case "disable":
        return this[type](innerPropertyPath, rowIndex);
      case "change-presentation":
        return await this.changePresentation(command, this);
    }
  }

  hide(_innerPropertyPath?: string, _rowIndex?: string): void {
    this.#setHidden(true);
  }

  show(_innerPropertyPath?: string, _rowIndex?: string): void {
    this.#setHidden(false);
  }

  enable(_innerPropertyPath?: string, _rowIndex?: string): void {
    this.isDisabledByRule = false;
    this.update();
  }

  disable(_innerPropertyPath?: string, _rowIndex?: string): void {
    void this.commitTypedText();
    this.isDisabledByRule = true;
    this.update();
  }

  /** Passes a rule's request for another control type up to the container or grid that can replace `element`. */
  async changePresentation(command: CommandData, element: ControlElement): Promise<void> {
    // The repeater gets the same command as its entries.
    if (!element.isInRepeat) await this.getParentHost()?.changePresentation(command, this);
  }

  /** Shows plain text as the control's error. */
  showError(message: string, errorCount = 1): void {
    this.#errors = undefined;
    ErrorDisplay.setErrorMessage(message, this.shadowRoot, errorCount);
  }

  hideError(): void {
    this.#errors = undefined;
    ErrorDisplay.hideErrorMessage(this.shadowRoot);
  }

  /** Whether the errors of a repeat entry, or of the whole property for "", belong on this element. */
  protected showsErrorsOf(repeatIndex: number | ""): boolean {
    return !this.isInRepeat || repeatIndex === this.repeatIndex;
  }

  /** The tooltip of an element of this control that has the class "kzr-has-tooltip". */
  getTooltipText(_element: Element): string {
    return this.isPopupOpen ? "" : this.config.tooltip;
  }

  removeTooltip(): void {
    getTopContainer(this)?.tooltips?.removeTooltip();
  }

  protected mouseOverChanged(event: Event): void {
    if (!this.#isOwnEvent(event)) return;
    const element = (event.target as Element).closest(".kzr-has-tooltip");
    const text = element && this.getTooltipText(element);
    const tooltips = getTopContainer(this)?.tooltips;
    if (element && text) tooltips?.initTooltip(text, element, this);
    else tooltips?.pointerLeft();
  }

  protected override configChanged(): void {
    if (this.#isStarted) this.#start();
  }

  #start(): void {
    const bus = this.qz5SingletonSendMessageHelper;
    this.#isStarted = true;
    this.#hasValue = this.isValueUnknown = false;
    if (this.config.id) this.id = this.getID();
    this.applyTheme();
    bus?.registerForIncomingRequests(this);
    if (this.dataSource) this.qz5SingletonControlsRenderHelper.setFirstLastControl(this);
    this.update();
    if (this.getInitialData) this.loaded = this.#loadFirstData();
  }

  /** A bound control stays invisible until it has its value and knows whether a rule hides it. */
  async #loadFirstData(): Promise<void> {
    this.toggleAttribute("data-pending", this.config.propertyPath !== "");
    try {
      await this.getInitialData?.(false);
    } finally {
      this.undoHideBeforeRendering();
    }
  }

  /** Shows the control before `getInitialData` has ended, such as while slow options load. */
  protected undoHideBeforeRendering(): void {
    this.removeAttribute("data-pending");
  }

  /** Null for a request that has failed. */
  async #request(
    payload: RequestPayload,
    transactionId?: string,
  ): Promise<RuntimeResponse | null | undefined> {
    try {
      const answer = await this.qz5SingletonSendMessageHelper?.sendMessage(this, payload, transactionId);
      return answer ?? undefined;
    } catch (error) {
      // Buttons and containers have no place for a message.
      if (this.find(".kzr-error")) this.showError(messageOf(error));
      else reportError(error);
      return null;
    }
  }

  #showErrors(errors: PropertyErrors): void {
    const { errorCollection, repeatIndex = "" } = errors;
    if (!errorCollection?.length || !this.showsErrorsOf(repeatIndex)) return;
    this.showError(composeErrorMessage(this, this.getAriaLabel(), errors), errorCollection.length);
    this.#errors = errors;
  }

  #setHidden(hidden: boolean): void {
    if (this.#isHiddenByRule === hidden) return;
    this.hidden = this.#isHiddenByRule = hidden;
    this.getParentHost()?.childVisibilityChanged?.();
  }

  /** False for an event that comes from inside a child control. */
  #isOwnEvent(event: Event): boolean {
    return event.composedPath()[0] === event.target;
  }
}

function announceScroll(): void {
  document.dispatchEvent(new Event(SCROLLED_EVENT));
}

function* findInputs(root: ControlElement): Generator<unknown> {
  for (const control of [root, ...descendantControls(root)]) if ("input" in control) yield control.input;
}
