import { commonDefaults, inputDefaults } from "./config.ts";
import { singleton, writeSharedState } from "./shared-state.ts";

type ConfigBuilder = (type: string, locale: string) => object;

/** One element of the library, and the control type that it renders, if any. */
export interface ControlRegistration {
  tag: string;
  element: CustomElementConstructor & { defaults: ConfigBuilder };
  /** "repeater" and "with-icon" name the elements that wrap a control of any type. */
  type?: string;
}

const emptyMap = <Value>(): Record<string, Value | undefined> => Object.create(null);

class Mapper {
  /** True for a text that can't be mistaken for a member that every object has. */
  static isSafeKey(key: unknown): key is string {
    return typeof key === "string" && key !== "" && key !== "prototype" && !(key in Object.prototype);
  }

  /** Control type to tag. */
  readonly componentMapping = emptyMap<string>();
  readonly configs = emptyMap<string>();
  readonly baseConfigs = Object.assign(emptyMap<ConfigBuilder>(), {
    common: commonDefaults,
    inputConfig: () => inputDefaults(),
  });

  constructor() {
    writeSharedState("ComponentMapper", this);
  }

  addComponent(type: string, tag: string, builder: ConfigBuilder): void {
    if (!Mapper.isSafeKey(type)) return;
    this.componentMapping[type] = tag;
    this.configs[type] = type;
    this.baseConfigs[type] = builder;
  }

  getTagNameForType(type = "", isRepeat = false, withIcon = false): string | undefined {
    if (isRepeat || withIcon) return this.componentMapping[isRepeat ? "repeater" : "with-icon"];
    // A definition that names a wrapper as its type would wrap itself without end.
    return type === "repeater" || type === "with-icon" ? undefined : this.componentMapping[type];
  }

  /** A new record on every call. */
  getDefaultConfig(type: string, locale: string): Record<string, unknown> {
    const builder = (this.configs[type] && this.baseConfigs[type]) || this.baseConfigs.inputConfig;
    return { ...builder(type, locale), ...this.baseConfigs.common(type) };
  }
}

/** Maps the control types of a runtime definition to tags and default configurations. */
export const ComponentMapper = singleton(Mapper);

/** Adds the types first: defining a tag renders the elements of that tag that are already on the page. */
export function registerControls(controls: readonly ControlRegistration[]): void {
  const mapper = new ComponentMapper();
  for (const { tag, element, type } of controls) {
    if (type) mapper.addComponent(type, tag, element.defaults);
  }
  for (const { tag, element } of controls) {
    if (!customElements.get(tag)) customElements.define(tag, element);
  }
}
