export { FormBuilderElement } from "./form-builder-element.tsx";
export { FormBuilderService, type FormBuilderState, fetchFormValues } from "./form-builder-service.ts";
export type { FormElement } from "./form-element.ts";
