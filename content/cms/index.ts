export { cmsCondition } from "./condition.ts";
export { buildCmsFilterExpression } from "./filter-expression.ts";
