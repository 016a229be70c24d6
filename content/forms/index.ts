export { callForms, formLocales, offerServiceThemes, useAutoSave, wholeList } from "./form-service.ts";
export { describeProblems, withDefaults } from "./given-data.ts";
export {
  type FormChoice,
  prepareForm,
  type ReadingOptions,
  RuntimeForm,
  type RuntimeFormHandle,
  readLabels,
} from "./runtime-form.tsx";
