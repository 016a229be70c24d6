import type { ReactNode } from "react";
import type { Property } from "#diagram/core";
import type { Plugin } from "#diagram/editor";
import type { AbstractShape, DiagramJson } from "#diagram/shapes";
import type { IconName, StencilSetJson } from "#diagram/stencilsets";
import type { Font } from "#modelers/kit";
import type { DiagramGlobal } from "./diagram-global.ts";
import type { BaseModelData } from "./editor-manager.ts";
import type { ModelerConfig } from "./modeler-config.ts";
import type { EditorVariant } from "./panel/editor-variant.ts";
import type { PropertyEditor } from "./panel/property-editor.ts";
import type { Separator } from "./toolbar-separators.ts";

/** Everything in which one diagram modeler differs from another. */
export interface ModelerKind {
  /** The content of the header in standalone mode. */
  readonly header: ReactNode;
  /** In addition to the text font. */
  readonly fonts: readonly Font[];
  /** What the diagram is called, such as "Process". */
  readonly subject: string;
  /** The XML format for export and import. `importExtensions` are separated by commas. */
  readonly xml: {
    readonly language: string;
    readonly importExtensions: string;
    readonly exportSuffix: string;
  };
  /** The heading above the reason why a model was refused. */
  readonly refusalTitle: string;
  /** The name of the page global that holds the `PageNamespace`. */
  readonly namespace: string;
  /** The event that reports input errors when the attribute `vscode` is "true". */
  readonly errorEvent: string;
  readonly defaultConfig: ModelerConfig;
  readonly stencilSet: StencilSetJson;
  readonly groupIcons: Readonly<Record<string, IconName>>;
  readonly separators: readonly Separator[];
  /** The element's `defaultModel`. */
  readonly defaultModel: DiagramJson;
  /** Opens when the host assigns no model. */
  readonly startModel: DiagramJson;
  /** What an assigned model counts as, since it comes from no repository. */
  readonly modelData: BaseModelData;
  /** The page global `DIAGRAM`. */
  readonly diagramGlobal: DiagramGlobal;
  /** Whether structured canvas properties are loaded as objects rather than as JSON text. */
  readonly keepsStructure: boolean;
  readonly plugins: readonly Plugin[];
  /** `propertyEditing(variant)` of `#modelers/properties` gives this member and the next three. */
  readonly editorVariant: EditorVariant;
  readonly propertyEditors: readonly PropertyEditor[];
  /** Loads the popups of the editors, which also happens when one opens. */
  loadPopups(): Promise<unknown>;
  /** For properties whose visibility depends on other values. `undefined` defers to the stencil set. */
  isPropertyVisible?(property: Property, shape: AbstractShape): boolean | undefined;
}
