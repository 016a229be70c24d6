export { assembleCase, type CaseEdge, type CaseNode } from "./assemble.ts";
export { caseFromXml } from "./from-xml.ts";
export { type Criteria, criteriaOf, type Sentry, type Transition } from "./sentries.ts";
export { isListener, isOccurrence, isPlanItem } from "./stencils.ts";
export { caseToXml } from "./to-xml.ts";
export { validateCase } from "./validate.ts";
