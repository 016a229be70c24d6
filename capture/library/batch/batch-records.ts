/** The flat records in which batches travel to and from the service. */
import type { JsonRecord } from "#base/json";
import { enumOf } from "../base/json.ts";

export const BatchValueType = {
  String: "string",
  Int: "int",
  File: "file",
  UimData: "uimdata",
  ExternalValues: "externalvalues",
} as const;
export type BatchValueType = (typeof BatchValueType)[keyof typeof BatchValueType];

export interface BatchValue {
  nodeId: number;
  valueName: string;
  value: unknown;
  valueType: BatchValueType;
  offset?: number;
  fileExtension?: string;
}

export interface BatchNodeRef {
  nodeId: number;
  /** 0 for none. */
  parentId: number;
}

export const DispatchType = enumOf("Synchronous");
export type DispatchType = keyof typeof DispatchType;

/** In the order in which a user passes them. */
export const ProcessStep = enumOf("ScanImport", "Organize", "Review", "Submit");
export type ProcessStep = keyof typeof ProcessStep;

export const FlagKind = enumOf("DocumentFlags", "PageFlags", "FieldFlags");
export type FlagKind = keyof typeof FlagKind;

export interface FlagItem {
  name: string;
}

export const StepValueName = enumOf(
  "ProfileName",
  "AllowImageEdit",
  "AllowScanAndImport",
  "AllowCopyingPages",
  "AllowMovingPages",
  "AllowDeletingPages",
  "AllowReviewDocuments",
  "AllowClassification",
  "FlagFields",
  "FlagPages",
  "FlagDocuments",
);
export type StepValueName = keyof typeof StepValueName;

/** A workflow task and the part of a batch that it covers. Further keys go back to the service unchanged. */
export interface TaskInfo {
  [key: string]: unknown;
  batchName: string;
  batchId: string | number;
  workflowSessionId: string;
  workflowExecutionId: string;
  taskNodeId: number;
  taskLevel: number;
  nodes: BatchNodeRef[];
  values: BatchValue[];
  stepValues?: JsonRecord;
}
