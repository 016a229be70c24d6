import { readRecord, readText } from "#base/json";
import { textOf } from "#diagram/stencilsets";
import { openIssues } from "../exchange/exchange-commands.tsx";
import { readIssues } from "../exchange/validation-issue.ts";
import type { Modeler } from "../modeler.ts";
import { FeedbackPopup } from "./feedback-popup.tsx";

export interface Modal {
  hide(): void;
}

/** The data of a popup. */
export interface ModalScope {
  /** Set by the opener. */
  modal?: Modal;
  /** For the validation popup: `{ validationErrors }`. Without it, the popup asks the validation service. */
  readonly errorData?: unknown;
  /** For the feedback popup: `{ title }`. */
  readonly property?: unknown;
  send?(feedback: string): void;
}

export interface ModalConfig {
  readonly template: string;
  readonly scope?: ModalScope;
  readonly backdrop?: boolean | "static";
  readonly container?: ShadowRoot;
}

export type ModalService = (config: ModalConfig) => Modal;

/** The modeler's own popups by template key. */
const popups: Readonly<Record<string, (modeler: Modeler, scope: ModalScope) => void>> = {
  "editor-app/popups/validate-model"(modeler, { errorData }) {
    if (errorData) openIssues(modeler, readIssues(readRecord(errorData).validationErrors));
    else modeler.run("validate");
  },
  "editor-app/configuration/properties/feedback-popup": (modeler, scope) =>
    modeler.openDialog(
      <FeedbackPopup
        subject={textOf(readText(readRecord(scope.property).title))}
        onSend={(feedback) => scope.send?.(feedback)}
        onClose={() => modeler.closeDialog()}
      />,
    ),
};

/**
 * Implements the page global `_internalCreateModal`: opens a popup inside the shadow root, with a static backdrop.
 * @param modalService a host's own; by default the template key names one of the modeler's popups
 * @param scope gets the modal as `modal`, which then closes on a route change
 */
export function createModal(
  modeler: Modeler,
  config: ModalConfig,
  modalService?: ModalService | null,
  scope?: ModalScope,
): Modal {
  const [template = ""] = config.template.split("?version=");
  const modal = modalService
    ? modalService({ ...config, template, container: modeler.root, backdrop: "static" })
    : openOwnPopup(modeler, template, config.scope ?? scope ?? {});
  if (scope) {
    scope.modal = modal;
    // An earlier modal of the scope has been replaced.
    const leave = () => scope.modal === modal && modal.hide();
    addEventListener("hashchange", leave, { once: true, signal: modeler.signal });
  }
  return modal;
}

function openOwnPopup(modeler: Modeler, template: string, scope: ModalScope): Modal {
  const open = popups[template.replace(/\.html$/, "")];
  if (!open) throw new Error(`There is no popup "${template}".`);
  const before = modeler.state.getState();
  open(modeler, scope);
  const { dialog, notice } = modeler.state.getState();
  return {
    hide() {
      const now = modeler.state.getState();
      if (dialog !== before.dialog && now.dialog === dialog) modeler.closeDialog();
      if (notice !== before.notice && now.notice === notice) modeler.closeNotice();
    },
  };
}
