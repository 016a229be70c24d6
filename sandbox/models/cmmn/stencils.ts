/** The CMMN type that defines each kind of plan item, by stencil id. A type is imported as its first stencil. */
export const planItemTypes: ReadonlyMap<string, string> = new Map([
  ["Stage", "cmmn:Stage"],
  ["Task", "cmmn:Task"],
  ["UserTask", "cmmn:HumanTask"],
  ["HttpTask", "cmmn:Task"],
  ["CMSContentTask", "cmmn:Task"],
  ["SignatureTask", "cmmn:Task"],
  ["ServiceTask", "cmmn:Task"],
  ["ScriptTask", "cmmn:Task"],
  ["MailTask", "cmmn:Task"],
  ["SendEventTask", "cmmn:Task"],
  ["ProcessTask", "cmmn:ProcessTask"],
  ["CaseTask", "cmmn:CaseTask"],
  ["DecisionTask", "cmmn:DecisionTask"],
  ["Milestone", "cmmn:Milestone"],
  ["TimerEventListener", "cmmn:TimerEventListener"],
  ["UserEventListener", "cmmn:UserEventListener"],
  ["EventListener", "cmmn:EventListener"],
]);

/** The stencils that aren't plan items. */
export const otherStencils = [
  "CasePlanModel",
  "EntryCriterion",
  "ExitCriterion",
  "Association",
  "TextAnnotation",
];

export const stencilSet = {
  namespace: "http://lumetry/stencilset/cmmn1.1#",
  url: "../editor/stencilsets/cmmn1.1/cmmn1.1.json",
};

export const isPlanItem = (kind: string): boolean => planItemTypes.has(kind);

export const isContainer = (kind: string): boolean => kind === "CasePlanModel" || kind === "Stage";

export const isCriterion = (kind: string): boolean => kind === "EntryCriterion" || kind === "ExitCriterion";

export const isListener = (kind: string): boolean => kind.endsWith("EventListener");

/** Milestones and listeners occur; they are never active. */
export const isOccurrence = (kind: string): boolean => kind === "Milestone" || isListener(kind);
