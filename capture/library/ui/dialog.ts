/** What the opener of a dialog passes, and what it gets back. */
import type { ReactNode } from "react";
import { enumOf } from "../base/json.ts";
import { ReplayStream, type Subscribable } from "../base/stream.ts";

export const DialogType = enumOf("ModalMessage", "LightWeightMessage", "ModalWindow", "Panel");
export const DialogStatus = enumOf("Confirmation", "Waiting", "HardError", "Error");

export const DialogButton = { PRIMARY: 1, SECONDARY: 2, TERTIARY: 3 } as const;
export type DialogButton = (typeof DialogButton)[keyof typeof DialogButton];

export interface DialogButtonProperties {
  text: string;
  icon?: string;
  /** Runs in place of closing the dialog. */
  action?(): void;
}

export interface DialogProperties {
  dialogType: keyof typeof DialogType;
  /** A `DialogStatus`, or the name of an icon. */
  dialogStatus?: string;
  titleText?: string;
  msgText?: string;
  progressMessages?: readonly string[];
  /** The body of a window or a panel. */
  template?: ReactNode;
  primaryButton?: DialogButtonProperties;
  secondaryButton?: DialogButtonProperties;
  tertiaryButton?: DialogButtonProperties;
  checkBox?: { text: string; checked?: boolean };
  closeOnEscapeClick?: boolean;
  closeOnBackdropClick?: boolean;
  fullPanel?: boolean;
  hidePanelFooter?: boolean;
  smallPanel?: boolean;
}

export interface DialogResult {
  button: DialogButton;
  component: "Dialog";
  layout: "Default";
  /** For a dialog with a check box; any other reports the click. */
  checkboxChecked?: boolean;
  mouseEvent?: MouseEvent;
}

/** What a dialog's layout component is given. */
export interface DialogLayoutProps {
  elemId: string;
  properties: DialogProperties;
  response: DialogRef;
}

/** An open dialog. */
export class DialogRef {
  readonly #closed = new ReplayStream<DialogResult | undefined>();
  #isOpen = true;

  /** Yields once, also to a later listener. Escape and the backdrop close without a result. */
  get afterClosed(): Subscribable<DialogResult | undefined> {
    return this.#closed;
  }

  close(result?: DialogResult): void {
    if (!this.#isOpen) return;
    this.#isOpen = false;
    this.#closed.next(result);
  }
}

/** What a document script gets for a dialog that it opened. */
export class DialogHandle {
  readonly #dialog: DialogRef;
  #closed = false;

  /** `onclose` gets 0 for the primary button, 1 for the secondary, else -1. */
  constructor(dialog: DialogRef, onclose?: (buttonIndex: number) => void) {
    this.#dialog = dialog;
    dialog.afterClosed.subscribe((result) => {
      if (this.#closed) return;
      this.#closed = true;
      const buttons: unknown[] = [DialogButton.PRIMARY, DialogButton.SECONDARY];
      if (typeof onclose === "function") onclose(buttons.indexOf(result?.button));
    });
  }

  get closed(): boolean {
    return this.#closed;
  }

  /** Closes the dialog without calling `onclose`. */
  close(): void {
    this.#closed = true;
    this.#dialog.close();
  }
}
