import type { PropertyPackageJson, RulesJson, StencilJson, StencilSetJson } from "./format.ts";
import type { IconName } from "./icons.ts";
import { type PropertyDefinition, type PropertyName, properties } from "./properties.ts";
import { texts } from "./texts.ts";

/** A stencil as it is written here: with English texts and with properties by name. */
export interface Stencil
  extends Pick<StencilJson, "type" | "id" | "view" | "mayBeRoot" | "layout" | "groups"> {
  title: string;
  description: string;
  icon: IconName;
  iconColor: string;
  properties: PropertyName[];
  /** Properties that the panel never shows, but editors write. */
  hiddenProperties?: PropertyName[];
}

interface StencilSet {
  namespace: string;
  title: string;
  /** Begins the translation keys of the stencils. */
  language: string;
  /** In palette order. */
  stencils: Stencil[];
  /** The ids of the stencils that have each role. */
  roles: Record<string, string[]>;
  rules: RulesJson;
}

export const ids = (stencils: Stencil[]) => stencils.map(({ id }) => id);

/** The document that editors load. The texts for the keys in it are noted for `textOf`. */
export function buildStencilSet(set: StencilSet): StencilSetJson {
  const used = new Set(
    set.stencils.flatMap((stencil) => [...stencil.properties, ...(stencil.hiddenProperties ?? [])]),
  );
  const rolesOf = ({ id }: Stencil) => Object.keys(set.roles).filter((role) => set.roles[role]?.includes(id));
  return {
    namespace: set.namespace,
    title: set.title,
    stencils: set.stencils.map((stencil) => ({
      ...stencilJson(stencil, set.language),
      roles: rolesOf(stencil),
    })),
    propertyPackages: [...used].map(packageJson),
    rules: set.rules,
  };
}

/** Notes the text under the key and gives the key back. */
function key(name: string, text: string): string {
  texts.set(name, text);
  return name;
}

function stencilJson(stencil: Stencil, language: string): StencilJson {
  const { title, description, properties: visible, hiddenProperties, ...rest } = stencil;
  const stem = `${language}.STENCILS.${stencil.id.toUpperCase()}`;
  return {
    ...rest,
    title: key(`${stem}.TITLE`, title),
    description: key(`${stem}.DESCRIPTION`, description),
    propertyPackages: visible.map(packageName),
    ...(hiddenProperties && { hiddenPropertyPackages: hiddenProperties.map(packageName) }),
  };
}

const packageName = (name: PropertyName) => `${name}package`;

/** One package a property, so that each stencil puts its own list together. */
function packageJson(name: PropertyName): PropertyPackageJson {
  const { id = name, title, description, items, ...rest }: PropertyDefinition = properties[name];
  const stem = `BPMN.PROPERTYPACKAGES.${packageName(name)}.${id}`.toUpperCase();
  return {
    name: packageName(name),
    properties: [
      {
        id,
        ...rest,
        title: key(`${stem}.TITLE`, title),
        ...(description && { description: key(`${stem}.DESCRIPTION`, description) }),
        ...(items && {
          items: items.map((item) => ({
            ...item,
            title: key(`${stem}.${item.value.toUpperCase()}`, item.title ?? item.value),
          })),
        }),
      },
    ],
  };
}
