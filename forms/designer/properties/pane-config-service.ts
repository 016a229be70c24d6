import { isRecord, type JsonRecord, readText } from "#base/json";
import { deepCopy, getMember, getPropertyObject } from "#forms/definition";
import type { ControlDefinition } from "#forms/protocol";
import { getControlImageCSS } from "../base/index.ts";
import type { ContextWith } from "../services/index.ts";
import { builtInPanes } from "./pane-definitions.ts";
import { ICON_TOKEN } from "./settings.ts";

interface ControlKind {
  type: string;
  dataType?: string;
}

/** Picks a control's pane definition, the host's or the built-in one, and fills its placeholders. */
export class PropertiesPaneConfigService {
  constructor(private readonly context: ContextWith<"strings" | "configurationManager">) {}

  /** A copy in the designer's language. Nothing for a type without a pane. */
  getPropertiesConfig(runtime: ControlKind): ControlDefinition | undefined {
    const { configurationManager } = this.context;
    const name = configurationManager.getConfigName(runtime.type, runtime.dataType) ?? "";
    const definition =
      deepCopy(getPropertyObject(configurationManager.mainWindow.properties.controlConfigs, name)) ??
      (Object.hasOwn(builtInPanes, name) ? builtInPanes[name]?.() : undefined);
    if (definition) this.localiseProperties(definition, runtime);
    return definition;
  }

  /** Replaces the placeholders in place, also those of nested controls. */
  localiseProperties(record: JsonRecord, kind: ControlKind): void {
    const strings = this.context.strings.getLocalisationsForControl("propertiesPane");
    for (const [key, value] of Object.entries(record)) {
      if (typeof value !== "string") {
        const inner = key === "controls" ? [value].flat() : [value];
        for (const child of inner.filter(isRecord)) this.localiseProperties(child, kind);
      } else if (value.startsWith("this.localeData")) {
        record[key] = readText(getMember(strings, value.split(".")[2] ?? ""));
      } else if (key === "textStyle") {
        record[key] = value.replaceAll(ICON_TOKEN, getControlImageCSS(kind));
      }
    }
  }
}
