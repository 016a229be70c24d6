import { DefaultDrdModel } from "../define.ts";

// A minimal host: configures the modeler, supplies its lists and listens for changes.
const modeler = document.querySelector("drd-modeler");
const state = document.getElementById("state");

modeler.configuration = {
  ...DefaultDrdModel.getConfiguration(),
  modelProperties: { showNamespaceAsDropdown: true, showDecisionAsDropdown: true },
};
modeler.registerNameSpaceProvider = async () => [{ id: "claims", name: "Claims" }];
modeler.registerDecisionTableProvider = async () =>
  ["Risk class", "Discount", "Premium"].map((name) => ({ id: name.toLowerCase(), name, display_name: name }));
modeler.addEventListener("change", ({ detail }) => {
  state.value = `Last change: ${detail.change}`;
});

// The modeler reads its model when `render` goes from off to on.
document.getElementById("new").onclick = () => {
  modeler.drdModel = null;
  for (const render of [false, true]) dispatchEvent(new CustomEvent("render", { detail: { render } }));
  state.value = "";
};
