import type { ComponentType, ReactNode } from "react";
import type { Property } from "#diagram/core";
import type { Editor } from "#diagram/editor";
import type { AbstractShape, Edit } from "#diagram/shapes";
import type { ModelerConfig } from "../modeler-config.ts";

/** One property of one shape, for as long as its editor is open: what is selected meanwhile doesn't matter. */
export interface PropertyEntry {
  /** What the host has set. */
  readonly config: ModelerConfig;
  readonly editor: Editor;
  readonly shape: AbstractShape;
  readonly property: Property;
  readonly value: unknown;
  /** Stores a value in one step that can be undone; `also` changes more within the same step. An equal value is none. */
  write(value: unknown, also?: (edit: Edit) => void): void;
}

export interface FieldProps {
  readonly entry: PropertyEntry;
  /** Of the element that the label names. */
  readonly id: string;
}

export interface PopupProps {
  readonly entry: PropertyEntry;
  onClose(): void;
}

interface PanelEdit {
  readonly place: "panel";
  readonly Field: ComponentType<FieldProps>;
  readonly besideLabel?: boolean;
}

export interface PopupEdit {
  readonly place: "popup";
  popup(props: PopupProps): ReactNode;
}

/** How the panel shows and changes values of one type. */
export interface PropertyEditor {
  /** As stencil sets name it. */
  readonly type: string;
  /** The value in a few words; nothing if it says nothing. Without this, texts stand for themselves. */
  display?(value: unknown, entry: PropertyEntry): string | undefined;
  readonly edit: PanelEdit | PopupEdit;
}
