export { AlgorithmEnum, TableAutoCompletionJS, TableParams } from "../index.ts";
export { generateDetailedInvoice } from "./detailed-invoices.ts";
export { hostilePages } from "./hostile-pages.ts";
export { generateInvoice } from "./invoices.ts";
export { scoreAll, trueLines } from "./scoring.ts";
