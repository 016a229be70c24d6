/** One control as a design stores it. */
import { newHexId } from "#base/id";
import * as FormsConfig from "./forms-config.ts";

type Default<Name extends keyof typeof FormsConfig> = ReturnType<(typeof FormsConfig)[Name]>;

export interface DesignControl {
  designer: DesignerSettings;
  id: string;
  runtime: RuntimeSettings;
}

export interface DesignerSettings {
  allowHeightToBeResized: boolean;
  isContainer: boolean;
  disableTypeAhead?: boolean;
  grid?: Default<"getDesignerGridConfig">;
  [setting: string]: unknown;
}

export interface RuntimeSettings {
  type: string;
  dataType?: string;
  displayName: string;
  /** Empty in a stored design, where children are models of their own. */
  controls: DesignControl[];
  parentId: string;
  /** Empty when the control is unbound. */
  propertyPath: string;
  /** The `$id` of the schema that holds the bound property. */
  schemaId: string;
  placeholder: string;
  useDefaultPlaceholder?: boolean;
  tooltip: string;
  readOnly: boolean;
  repeating: boolean;
  required: boolean;
  width: Dimension;
  height: Dimension;
  maxSnapRows?: number;
  user: Default<"getUserConfig">;
  border?: Default<"getBorderConfig">;
  fileUpload?: Default<"getUploadConfig">;
  flexLayout?: Default<"getFlexLayoutConfig">;
  grid?: Default<"getGridConfig">;
  gridChild?: Default<"getGridChildConfig">;
  input?: Default<"getFontConfig">;
  label?: Default<"getLabelConfig">;
  section?: Partial<Default<"getSectionConfig">>;
  table?: Omit<Default<"getTableConfig">, "columns"> & { columns: DesignControl[] };
  title?: Default<"getTitleConfig">;
  [setting: string]: unknown;
}

export interface Dimension {
  unit: string;
  value: string;
}

/** A control id must start with a letter. */
export function getNewControlConfigId(): string {
  return `c${newHexId()}`;
}

export function createFormControlConfig(
  type: string,
  isContainer: boolean,
  displayName: string,
): DesignControl {
  return {
    designer: { allowHeightToBeResized: true, isContainer },
    id: getNewControlConfigId(),
    runtime: {
      backgroundColor: "",
      controls: [],
      displayName,
      height: { unit: "px", value: "52" },
      parentId: "",
      placeholder: "",
      propertyPath: "",
      readOnly: false,
      repeating: false,
      required: false,
      scrollToSection: false,
      schemaId: "",
      sort: "",
      themes: {},
      tooltip: "",
      type,
      user: { showGroups: false, showUsers: false },
      width: { unit: "%", value: "100" },
    },
  };
}

export function addDesignerGridConfig(control: DesignControl, columns?: number): DesignControl {
  control.designer.grid = FormsConfig.getDesignerGridConfig(columns);
  return control;
}

/** Sets the values that are given; their units stay. */
export function updateDimensions(control: DesignControl, width?: string, height?: string): DesignControl {
  const { runtime } = control;
  if (width !== undefined) runtime.width = { unit: runtime.width?.unit ?? "%", value: width };
  if (height !== undefined) runtime.height = { unit: runtime.height?.unit ?? "px", value: height };
  return control;
}

/** The pixels of one grid row on the canvas. */
export const rowHeight = 52;

/** The grid rows that a new control takes. */
export function getRowDropSize({ runtime }: DesignControl): number {
  return runtime.maxSnapRows ?? (Math.max(1, Math.floor(Number(runtime.height.value) / rowHeight)) || 1);
}

/** The grid columns that a new control takes where there is room: the most that a grid has for the wide types, else one. */
export function getColumnDropSize({ runtime }: DesignControl): number {
  return Number(runtime.width.value) >= 800 ? 12 : 1;
}
