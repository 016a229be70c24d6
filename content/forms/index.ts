export { callForms, formLocales, offerServiceThemes, useAutoSave, wholeList } from "./form-service.ts";
export { describeProblems, type ReadingOptions, withDefaults } from "./given-data.ts";
export {
  type FieldLook,
  type FormChoice,
  prepareForm,
  RuntimeForm,
  type RuntimeFormHandle,
  readFieldLooks,
} from "./runtime-form.tsx";
