export { callForms, formLocales, offerServiceThemes, useAutoSave, wholeList } from "./form-service.ts";
export { describeProblems, type ReadingOptions, withDefaults } from "./given-data.ts";
export {
  type FormChoice,
  prepareForm,
  RuntimeForm,
  type RuntimeFormHandle,
  readLabels,
  readShownFields,
} from "./runtime-form.tsx";
