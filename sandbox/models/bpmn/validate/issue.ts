/** One problem of a model, as callers read it. */
export interface ValidationIssue {
  /** The resource id of the shape, by which the modeler finds it. */
  activityId: string;
  activityName: string;
  defaultDescription: string;
  /** The model can run all the same. */
  warning: boolean;
  /** The group of rules. Callers know "XML parsing", whose `problem` they show in place of the description. */
  validatorSetName: string;
  problem: string;
  /** From 1; 0 where there is no XML. */
  xmlLineNumber: number;
  xmlColumnNumber: number;
}
