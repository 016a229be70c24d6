import "../define.ts";

// A minimal host: configures the modeler, assigns a model, listens for changes and reads the model back.
const modeler = document.querySelector("workflow-modeler");
const state = document.getElementById("state");

modeler.addEventListener("load", () => {
  state.value = "";
});
modeler.addEventListener("change", ({ data }) => {
  state.value = data.isInitialState ? "" : "Unsaved";
});
// The host's lists. A provider may also return a promise.
const groups = ["Claims clerks", "Managers", "Auditors"].map((name) => ({
  id: name,
  name,
  type: "instance",
}));
const forms = ["Assessment", "Payout"].map((name) => ({ id: `${name}|1`, name, namespace: "claims" }));
modeler.registerAclGroupsFn(() => groups);
modeler.registerNameSpaceProvider(() => [{ id: "claims", name: "claims", display_name: "Claims" }]);
modeler.registerFormsProvider(() => forms);
modeler.registerFormContentProvider((id) => ({ form: id, fields: ["amount"] }));
const models = ["Assess damage", "Pay out"].map((name, index) => ({ id: `${index + 1}`, name }));
modeler.registerModelRepository({ listModels: async (kind) => (kind === "process" ? models : []) });
modeler.initialize({
  showValidation: true,
  showExport: true,
  showImport: true,
  showTargetNameSpaceAsDropdown: true,
  showFormsList: true,
});

document.getElementById("open").onclick = () => {
  const input = Object.assign(document.createElement("input"), { type: "file", accept: ".json" });
  input.onchange = async () => {
    modeler.processModelJSON = JSON.parse(await input.files[0].text());
  };
  input.click();
};
document.getElementById("save").onclick = () => {
  const json = JSON.stringify(modeler.processModelJSON, null, 2);
  const url = URL.createObjectURL(new Blob([json], { type: "application/json" }));
  Object.assign(document.createElement("a"), { href: url, download: "process.json" }).click();
  URL.revokeObjectURL(url);
  modeler.resetUndoRedo();
  state.value = "";
};
document.getElementById("dark").onclick = () => document.body.classList.toggle("dark");
