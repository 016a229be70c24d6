import type { ComponentType, ReactNode } from "react";
import type { Property } from "#diagram/core";
import type { Editor } from "#diagram/editor";
import type { AbstractShape, Edit } from "#diagram/shapes";
import type { ModelerConfig } from "../modeler-config.ts";

/** Changes to other properties or shapes that belong to the same undo step. */
export type RelatedEdits = (edit: Edit) => void;

/** One property of one shape. It stays bound to that shape when the selection changes. */
export interface PropertyEntry {
  readonly config: ModelerConfig;
  readonly editor: Editor;
  readonly shape: AbstractShape;
  readonly property: Property;
  readonly value: unknown;
  /** Stores the value as one undo step. An equal value makes no step. */
  write(value: unknown, relatedEdits?: RelatedEdits): void;
}

export interface FieldProps {
  readonly entry: PropertyEntry;
  /** The element id that the label refers to. */
  readonly id: string;
}

export interface PopupProps {
  readonly entry: PropertyEntry;
  onClose(): void;
}

interface PanelEdit {
  readonly place: "panel";
  readonly Field: ComponentType<FieldProps>;
  /** The field is placed beside its label instead of below it. */
  readonly isInline?: boolean;
}

export interface PopupEdit {
  readonly place: "popup";
  /** A component. */
  popup(props: PopupProps): ReactNode;
}

/** The popup for values of one type. */
export interface PropertyPopup extends PopupEdit {
  readonly type: string;
}

/** How the panel shows and changes values of one type. */
export interface PropertyEditor {
  /** The property type in stencil sets. */
  readonly type: string;
  /** A short summary, or `undefined` for an empty value. The default is `displayValue`. */
  display?(value: unknown, entry: PropertyEntry): string | undefined;
  /** The read-only view shows the value only on request. */
  readonly hasSecrets?: boolean;
  readonly edit: PanelEdit | PopupEdit;
}
