import { bpmnTexts } from "./bpmn/bpmn.ts";

/** The English text for a key of a stencil set. Sets that hosts supply may hold plain texts, which stay as they are. */
export const textOf = (key: string): string => bpmnTexts[key] ?? key;
