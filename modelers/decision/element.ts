import { createElement } from "react";
import { flushSync } from "react-dom";
import { createRoot, type Root } from "react-dom/client";
import { isSameJson } from "#base/json";
import {
  adoptFonts,
  attachRoot,
  dispatchChangeEvent,
  keepTypedText,
  type Raises,
  ReadModels,
} from "#modelers/kit";
import type { DecisionChange } from "./changes.ts";
import { type DecisionModelerConfig, offeredHitPolicies, startupConfiguration } from "./configuration.ts";
import { ExpressionPopupElement } from "./expression-popup/element.ts";
import { DecisionModelerComponent } from "./layout.tsx";
import { type DecisionTableJson, getDefaultDecisionModel } from "./model/decision-table-json.ts";
import { normalizeHitPolicy } from "./model/hit-policies.ts";
import { Model } from "./model/model.ts";
import { Namespaces } from "./properties-bar/namespaces.ts";
import { styleSheet } from "./styles.ts";

export const WEB_COMPONENT_NAME = "decision-modeler";

/** Milliseconds for which a detached element keeps its view, so that it can be moved. It keeps its model for good. */
const teardownDelay = 10;

/** In the order in which they are applied. */
const inputs = ["configuration", "render", "decisionModel"] as const;

declare global {
  interface HTMLElementTagNameMap {
    "decision-modeler": Raises<{ change: CustomEvent<DecisionChange> }> & DecisionModelerElement;
  }
}

/** Edits one decision table. Each edit raises a `change` event with a `DecisionChange`; setting a model raises none. */
export class DecisionModelerElement extends HTMLElement {
  static readonly observedAttributes = ["render"];

  readonly #root = attachRoot(this);
  readonly #namespaces = new Namespaces();
  #configuration: DecisionModelerConfig | undefined;
  /** The layout's configuration while the host has given none. */
  #fallback: DecisionModelerConfig | undefined;
  #isRendered = true;
  /** Written while the element had no view. */
  #heldModel: DecisionTableJson | undefined;
  #model: Model | undefined;
  readonly #readModels = new ReadModels();
  #shownModel: Model | undefined;
  /** The React key of the parts that start over with each model. */
  #generation = 0;
  #view: Root | undefined;
  #isRefreshDue = false;
  #teardown: ReturnType<typeof setTimeout> | undefined;

  constructor() {
    super();
    this.#root.adoptedStyleSheets = [styleSheet];
    keepTypedText(this);
  }

  connectedCallback(): void {
    clearTimeout(this.#teardown);
    if (this.#view) return;
    this.#adoptEarlyValues();
    adoptFonts();
    this.#view = createRoot(this.#root);
    this.#namespaces.publish();
    const held = this.#heldModel;
    this.#heldModel = undefined;
    this.#fallback ??= !held && this.#isRendered ? startupConfiguration : {};
    this.#scheduleRefresh();
    try {
      this.decisionModel = held;
    } finally {
      this.#ensureModel();
    }
  }

  disconnectedCallback(): void {
    this.#teardown = setTimeout(() => {
      this.#view?.unmount();
      this.#view = undefined;
    }, teardownDelay);
  }

  attributeChangedCallback(_name: string, _previous: string | null, value: string | null): void {
    this.render = value;
  }

  /** Null is ignored. */
  set configuration(value: DecisionModelerConfig | null | undefined) {
    if (!value) return;
    this.#configuration = value;
    this.#scheduleRefresh();
  }

  get render(): boolean {
    return this.#isRendered;
  }

  /** Only false and "false" switch the layout off. The model stays. */
  set render(value: unknown) {
    this.#isRendered = String(value) !== "false";
    if (!this.#view) return;
    const field = this.#root.activeElement;
    if (this.#isRendered) this.#namespaces.publish();
    // Leaving the field stores its text.
    else if (field instanceof HTMLElement) field.blur();
    this.#ensureModel();
    this.#scheduleRefresh();
  }

  /** A copy of the table. Text that is still being typed isn't in it before its field is left. */
  get decisionModel(): DecisionTableJson | null {
    const json = this.#heldModel ?? this.#model?.getJson() ?? null;
    if (json) this.#readModels.add(json);
    return json;
  }

  /**
   * Null is ignored, and so is what was read last, which controlled components assign. Anything else that isn't a
   * decision table throws, and the current one stays.
   */
  set decisionModel(json: DecisionTableJson | null | undefined) {
    if (!json) return;
    if (this.#view && this.#readModels.has(json) && isSameJson(json, this.#model?.getJson())) return;
    if (this.#view) this.#model = new Model(json);
    else this.#heldModel = json;
    this.#scheduleRefresh();
  }

  /** Stores what is typed in open expression popups, like their "Apply". */
  applyExpressions(): void {
    ExpressionPopupElement.applyOpen(this.#root);
  }

  /** Values assigned before the tag was defined are own properties, which hide the setters. */
  #adoptEarlyValues(): void {
    for (const name of inputs) {
      const early = Object.getOwnPropertyDescriptor(this, name);
      if (early && Reflect.deleteProperty(this, name)) Reflect.set(this, name, early.value);
    }
  }

  #ensureModel(): void {
    if (this.#isRendered) this.#model ??= new Model(getDefaultDecisionModel());
  }

  /** One refresh for each batch of writes. */
  #scheduleRefresh(): void {
    if (this.#isRefreshDue) return;
    this.#isRefreshDue = true;
    queueMicrotask(() => {
      this.#isRefreshDue = false;
      flushSync(() => this.#view?.render(this.#layout()));
    });
  }

  #layout() {
    const model = this.#model;
    if (!model || !this.#isRendered) return null;
    const configuration = this.#configuration ?? this.#fallback ?? {};
    if (model !== this.#shownModel) {
      this.#shownModel = model;
      this.#generation++;
      model.normalizeOperators();
      normalizeHitPolicy(model.properties, offeredHitPolicies(configuration));
    }
    return createElement(DecisionModelerComponent, {
      root: this.#root,
      model,
      generation: this.#generation,
      configuration,
      namespaces: this.#namespaces,
      // A field of a replaced table may still commit its text.
      onChange: (change: DecisionChange) => model === this.#model && dispatchChangeEvent(this, change),
      updateDecisionModel: (json: DecisionTableJson) => {
        this.decisionModel = json;
      },
    });
  }
}
