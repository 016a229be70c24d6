import type { BpmnFile } from "../language/bpmn-file.ts";
import { XmlElement } from "../xml/index.ts";

/** Models have no link events, so each jump becomes a sequence flow from the throwing to the catching event. */
export function joinLinkEvents(scope: XmlElement, file: BpmnFile): void {
  for (const source of scope.all("intermediateThrowEvent")) {
    const target = scope.all("intermediateCatchEvent").find((other) => isLinked(source, other, file));
    if (!target) continue;
    for (const event of [source, target]) file.register(file.ensureId(event));
    const id = file.claimId(`${source.id}_link`);
    scope.add(
      file.register(new XmlElement("sequenceFlow", { id, sourceRef: source.id, targetRef: target.id })),
    );
  }
}

/** An event's link definition, which may stand outside the process. */
export const linkOf = (event: XmlElement, file: BpmnFile): XmlElement | undefined =>
  [...event.children, ...event.all("eventDefinitionRef").map(({ text }) => file.find(text))].find(
    (definition) => definition?.name === "linkEventDefinition",
  );

/** One link names the other, or both have the same name. Some tools name only the events. */
function isLinked(source: XmlElement, target: XmlElement, file: BpmnFile): boolean {
  const [from, to] = [source, target].map((event) => linkOf(event, file));
  if (!from || !to) return false;
  const named = file.find(from.child("target")?.text);
  if (named) return named === to || named === target;
  const sources = to.all("source").map(({ text }) => file.find(text));
  if (sources.includes(from) || sources.includes(source)) return true;
  return (from.get("name") || source.get("name")) === (to.get("name") || target.get("name"));
}
