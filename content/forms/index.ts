export { callForms, formLocales, offerServiceThemes, useAutoSave, wholeList } from "./form-service.ts";
export { withDefaults } from "./given-data.ts";
export { type FormChoice, prepareForm, RuntimeForm, type RuntimeFormHandle } from "./runtime-form.tsx";
