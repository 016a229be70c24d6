import type { Property, Size } from "#diagram/core";
import type { Plugin } from "#diagram/editor";
import type { AbstractShape, DiagramJson } from "#diagram/shapes";
import type { IconName, StencilSetJson } from "#diagram/stencilsets";
import type { ModelerConfig } from "./modeler-config.ts";
import type { PropertyEditor } from "./panel/property-editor.ts";

/** All in which one modeler differs from another. */
export interface ModelerKind {
  /** Shows in the header of a modeler that stands alone. */
  readonly title: string;
  /** What the diagram is called, such as "Process". */
  readonly subject: string;
  /** The XML format for export and import. `importExtensions` are separated by commas. */
  readonly xml: {
    readonly language: string;
    readonly importExtensions: string;
    readonly exportSuffix: string;
  };
  /** The page global under which hosts find the event bus, the toolbar's table and the rest. */
  readonly namespace: string;
  /** Tells the host of a wrong input, where it wants to show it itself. */
  readonly errorEvent: string;
  readonly defaultConfig: ModelerConfig;
  readonly stencilSet: StencilSetJson;
  readonly groupIcons: Readonly<Record<string, IconName>>;
  readonly defaultModel: DiagramJson;
  readonly canvasSize: Size;
  /** Whether structured values of the canvas stay as they are when a model is read, or become text. */
  readonly keepsStructure: boolean;
  readonly plugins: readonly Plugin[];
  readonly propertyEditors: readonly PropertyEditor[];
  /** For properties that show only while others have certain values. Nothing leaves it to the stencil set. */
  isShown?(property: Property, shape: AbstractShape): boolean | undefined;
}
