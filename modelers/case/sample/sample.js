/*
 * Registers the case modeler, then hosts the page's element with case.json.
 */
import { hostModeler } from "#modelers/sample-host";
import "../define.ts";

hostModeler(document.querySelector("case-modeler"), "case.json");
