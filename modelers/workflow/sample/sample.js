// All that a page does with the modeler: configure it, hand it a model, hear of changes, read the model back.
const modeler = document.querySelector("workflow-modeler");
const state = document.getElementById("state");

await customElements.whenDefined("workflow-modeler");
modeler.addEventListener("load", () => {
  state.value = "";
});
modeler.addEventListener("change", ({ data }) => {
  state.value = data.isInitialState ? "" : "Unsaved";
});
modeler.initialize({ showValidation: true, showExport: true, showImport: true });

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
