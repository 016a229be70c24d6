/*
 * Loads the element's definition for its side effect, then hands the decision-modeler its data as
 * plain properties. After that the page talks to it through a global reference for namespaces and
 * through change events, whose detail ends up as JSON in the field with the id change.
 */
import "../define.ts";

// A minimal host: configures the modeler, assigns a table, offers namespaces and listens for changes.
const modeler = document.querySelector("decision-modeler");
const column = (id, label, type, entries = null) => ({ id, type, variableId: id, entries, label });
/**
 * The keys repeat the column ids below: an input takes its id plus _operator and _expression, an
 * output its bare id. Renaming a column means renaming its keys here too.
 */
const rule = (amount, kind, reported, route) => ({
  amount_operator: amount[0],
  amount_expression: amount[1],
  kind_operator: "==",
  kind_expression: kind,
  reported_operator: ">=",
  reported_expression: reported,
  route,
});

modeler.configuration = { showBanner: true, modelProperties: { showNamespaceAsDropdown: true } };
modeler.decisionModel = {
  id: "",
  version: 1,
  name: "Claim routing",
  key: "claimRouting",
  description: "Who handles a new claim",
  namespace: "claims",
  hitIndicator: "FIRST",
  inputExpressions: [
    column("amount", "Amount", "number"),
    column("kind", "Kind", "string", ["motor", "home", "travel", "liability"]),
    column("reported", "Reported on", "date"),
  ],
  outputExpressions: [column("route", "Route", "string")],
  rules: [
    rule(["<", "500"], "-", "2025-01-01", "automatic"),
    rule(["<=", "10000"], "motor", "-", "clerk"),
    // biome-ignore lint/suspicious/noTemplateCurlyInString: an expression of the table
    rule(["==", "${amount > limit}"], "-", "-", "manager"),
  ],
};

const { component, zone } = window.decisonPropertiesRef;
zone.run(() => component.registerNameSpaceProvider(() => [{ id: "claims", display_name: "Claims" }]));

modeler.addEventListener("change", ({ detail }) => {
  document.getElementById("change").value = JSON.stringify(detail);
});
document.getElementById("theme").onchange = ({ target }) => {
  document.body.className = target.value;
};
