/*
 * Turns the text of a plugin configuration into descriptors, in the order of its `plugin`
 * elements. The shared properties are read first, because every entry that is kept gets them after
 * its own. Attributes stay strings, except that `engaged` becomes a boolean.
 */
import { parseXml } from "#base/xml";
import { Log } from "#diagram/core";
import type { PluginDescriptor } from "#diagram/editor";

/**
 * Reads a `plugins.xml` into a list for `Variant.availablePlugins`. Entries without a name or a source are logged and
 * dropped.
 *
 * @throws SyntaxError if the text isn't well-formed
 */
export function _loadPlugins(configuration: string): PluginDescriptor[] {
  const xml = parseXml(configuration);
  const globalProperties = readProperties(xml.querySelectorAll("properties > *"));
  return [...xml.querySelectorAll("plugin")].flatMap((entry) => readEntry(entry, globalProperties) ?? []);
}

function readEntry(
  entry: Element,
  globalProperties: PluginDescriptor["properties"],
): PluginDescriptor | undefined {
  // Attributes without a meaning here stay in the rest, so `size="2"` reaches the descriptor as
  // "2".
  const { name, engaged, ...attributes } = attributesOf(entry);
  if (!name) {
    Log.error("A plugin is not providing a name. Ingnoring this plugin.");
    return undefined;
  }
  if (!attributes.source) {
    Log.error("Plugin with name '%0' doesn't provide a source attribute.", name);
    return undefined;
  }
  Log.info("Plugin '%0' successfully loaded.", name);
  // These fields follow the spread, so an attribute called `requires` can't replace what the child
  // elements say. An absent `engaged` stays undefined, which differs from false.
  return {
    ...attributes,
    name,
    properties: [...readProperties(entry.querySelectorAll("property")), ...globalProperties],
    requires: readCondition(entry, "requires"),
    notUsesIn: readCondition(entry, "notUsesIn"),
    engaged: engaged === undefined ? undefined : engaged !== "" && engaged !== "false",
  };
}

function readCondition(entry: Element, tag: "requires" | "notUsesIn"): PluginDescriptor["requires"] {
  // Empty namespaces are dropped, and if none is left the entry has no condition.
  const namespaces = [...entry.querySelectorAll(tag)].flatMap((each) => each.getAttribute("namespace") || []);
  return namespaces.length > 0 ? { namespaces } : undefined;
}

const readProperties = (elements: Iterable<Element>) =>
  [...elements].filter((element) => element.hasAttributes()).map(attributesOf);

const attributesOf = ({ attributes }: Element): Record<string, string> =>
  Object.fromEntries(Array.from(attributes, ({ name, value }) => [name, value]));
