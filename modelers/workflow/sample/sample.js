/*
 * Runs the workflow modeler in a sample page with fixed groups and forms. `define.ts` is imported
 * statically, so the tag is registered before the provider methods are called.
 */
import { hostModeler } from "#modelers/sample-host";
import "../define.ts";

const modeler = document.querySelector("workflow-modeler");
const groups = ["Claims clerks", "Managers", "Auditors"].map((name) => ({
  id: name,
  name,
  type: "instance",
}));
const forms = ["Assessment", "Payout"].map((name) => ({ id: `${name}|1`, name, namespace: "claims" }));
modeler.registerAclGroupsFn(() => groups);
modeler.registerFormsProvider(() => forms);
modeler.registerFormContentProvider((id) => ({ form: id, fields: ["amount"] }));
hostModeler(modeler, "process.json", { showFormsList: true });
