import { bpmnTexts } from "./bpmn/bpmn.ts";
import { cmmnTexts } from "./cmmn/cmmn.ts";

/** The English text for a key of a stencil set. Sets that hosts supply may hold plain texts, which stay as they are. */
export const textOf = (key: string): string => bpmnTexts[key] ?? cmmnTexts[key] ?? key;
