export { FormBuilderElement, FormBuilderService, fetchFormValues } from "#modelers/form-builder";
export { GroupService, UserService } from "./lookups.ts";
