import type { ContentObject } from "#content/objects";
import type { Rendition } from "#content/renditions";
import type { WorkflowVariable } from "#content/variables";
import type { CaptureResult } from "#content/workflow";

export interface ObjectPanelProps {
  object: ContentObject;
}

export interface ViewerPanelProps extends ObjectPanelProps {
  /** Shows this rendition instead of the document's primary content. */
  rendition?: Rendition;
  /** The source of the markups, in place of the one that the configuration gives. */
  inMarkupId?: string;
  /** Searched for once the document is open. */
  inSearchTerm?: string;
  disableExport?: boolean;
  disableDeletePublication?: boolean;
}

export interface AutomationPanelProps {
  /** The object that the automation works on. */
  object?: ContentObject;
  /** Id of the automation's file. */
  automationId?: string;
  /** Opened by a link that runs the automation: asks for that once it has loaded. */
  run?: boolean;
  title?: string;
  autoClose?: boolean;
  /** Opened by a configured row button: runs without showing the editor. */
  customMode?: boolean;
}

/** The panels that work on content objects, by id. */
export interface ContentPanels {
  viewDocument: ViewerPanelProps;
  vigilor: ObjectPanelProps;
  quarrow: ObjectPanelProps;
  ocrDocument: ObjectPanelProps;
  barCode: ObjectPanelProps;
  signature: ObjectPanelProps;
  transformDocument: ObjectPanelProps;
  automation: AutomationPanelProps;
}

export interface CaptureValidationProps {
  /** Those of the capture task's instance. */
  variables: readonly WorkflowVariable[];
  /** Called when the document has opened, and after each change. */
  onChange(result: CaptureResult, hasChanges: boolean): void;
}

/** The panels that are embedded in the screens of tasks, by id. */
interface TaskPanels {
  captureValidation: CaptureValidationProps;
  instanceDiagram: { instanceId: string };
}

declare module "#shell/perspective" {
  interface PanelProps extends ContentPanels, TaskPanels {}
}
