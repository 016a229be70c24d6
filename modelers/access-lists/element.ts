import { createElement } from "react";
import { createRoot, type Root } from "react-dom/client";
import { type JsonRecord, readRecord, readText } from "#base/json";
import { attachRoot, createStyleSheet } from "#modelers/kit";
import {
  type AccessType,
  findAccessError,
  grantsOf,
  type ListType,
  readLists,
  withGrants,
} from "./access-lists.ts";
import { AclComponent, type AclEditorOptions, type AclEditorState } from "./acl-editor.tsx";

interface AclConfiguration extends AclEditorOptions {
  readonly accessType: AccessType;
  readonly aclData: readonly JsonRecord[];
  readonly parentShadowRootTagName: string;
}

declare global {
  interface HTMLElementTagNameMap {
    "acl-modeler": AclModelerElement;
  }
}

const styleSheet = createStyleSheet(
  `
  :host { height: auto; overflow: visible; }
  .qv-modeler { display: block; background: none; }
  .acl-permissions th:first-child { width: 116px; }
`,
);

/**
 * Edits the access lists of a model and of its instances. After each change it sends `getAclData` with
 * `{ aclData }`, then `sendAclValid` with a boolean. It has its own shadow root, so `aclCustomCSS` styles only it.
 */
export class AclModelerElement extends HTMLElement {
  readonly #container = document.createElement("div");
  #configuration = readConfiguration({});
  #state = initialState(this.#configuration);
  /** The React key; a new configuration discards the search text and an open confirmation. */
  #generation = 0;
  #view: Root | undefined;

  constructor() {
    super();
    const root = attachRoot(this);
    root.adoptedStyleSheets = [styleSheet];
    // The modeler around it draws its icons with a font, and so loads none of these.
    void import("./glyph-sheet.ts").then(({ glyphSheet }) => root.adoptedStyleSheets.push(glyphSheet));
    this.#container.className = "qv-modeler";
    root.append(this.#container);
  }

  connectedCallback(): void {
    this.#view ??= createRoot(this.#container);
    this.#render();
  }

  disconnectedCallback(): void {
    // Deferred: the element may only be moving, and React can't unmount a root while it commits another.
    queueMicrotask(() => {
      if (this.isConnected) return;
      this.#view?.unmount();
      this.#view = undefined;
    });
  }

  get aclConfiguration(): AclConfiguration {
    return this.#configuration;
  }

  /** Starts over from an `AclConfiguration` as JSON text. Invalid JSON throws and changes nothing. */
  set aclConfiguration(json: string) {
    this.#configuration = readConfiguration(JSON.parse(json));
    this.#state = initialState(this.#configuration);
    this.#generation++;
    this.#render();
  }

  /** Opens the tab and selects the grant that keeps the lists from being saved, if any. */
  revealError(): void {
    const error = findAccessError(this.#lists(), this.#configuration.accessType);
    if (!error) return;
    const { items } = this.#state[error.type];
    const selected = Math.max(
      items.findIndex(({ assignment }) => assignment === error.assignment),
      0,
    );
    this.#update({ ...this.#state, activeTab: error.type, [error.type]: { items, selected } });
  }

  #lists(): JsonRecord[] {
    const { aclData, accessType } = this.#configuration;
    return withGrants(aclData, accessType, {
      model: this.#state.model.items,
      instance: this.#state.instance.items,
    });
  }

  #update(state: AclEditorState): void {
    const { model, instance } = this.#state;
    this.#state = state;
    this.#render();
    if (state.model.items === model.items && state.instance.items === instance.items) return;
    const aclData = this.#lists();
    const isValid = !findAccessError(aclData, this.#configuration.accessType);
    this.dispatchEvent(new CustomEvent("getAclData", { detail: { aclData } }));
    this.dispatchEvent(new CustomEvent("sendAclValid", { detail: isValid }));
  }

  #render(): void {
    this.#view?.render(
      createElement(AclComponent, {
        key: this.#generation,
        options: this.#configuration,
        state: this.#state,
        onChange: (state) => this.#update(state),
      }),
    );
  }
}

export function defineAclModeler(): void {
  if (!customElements.get("acl-modeler")) customElements.define("acl-modeler", AclModelerElement);
}

function readConfiguration(value: unknown): AclConfiguration {
  const record = readRecord(value);
  return {
    roleAssignmentType: record.roleAssignmentType === "user" ? "user" : "group",
    accessType: record.accessType === "clientAccess" ? "clientAccess" : "userAccess",
    aclData: readLists(record.aclData) ?? [],
    parentShadowRootTagName: readText(record.parentShadowRootTagName),
    aclCustomCSS: readText(record.aclCustomCSS),
    showAclDropdown: record.showAclDropdown !== false,
  };
}

function initialState({ aclData, accessType }: AclConfiguration): AclEditorState {
  const listOf = (type: ListType) => ({ items: grantsOf(aclData, type, accessType), selected: 0 });
  return { activeTab: "model", model: listOf("model"), instance: listOf("instance") };
}
