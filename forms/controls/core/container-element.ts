import type { CommandData, ControlDefinition } from "#forms/protocol";
import { type ControlConfig, cssLength, declaration } from "./config.ts";
import { ControlElement } from "./control-element.ts";
import { areValuesEqual } from "./input-control-element.ts";

/** A control that renders the definitions in `config.controls` as its children. */
export class ContainerElement<Config extends ControlConfig = ControlConfig> extends ControlElement<Config> {
  readonly isContainer = true;

  /** The element of `config.controls[index]`, or nothing when its type isn't registered. */
  protected renderContent(
    index: number,
    style = "",
    attributes: Record<string, string | undefined> = {},
  ): unknown {
    const definition = this.config.controls[index];
    if (!definition) return undefined;
    return this.renderControl({
      definition,
      bindings: { config: `config.controls[${index}]` },
      attributes: { style: style || undefined, "data-index": `${index}`, ...attributes },
    });
  }

  protected getChild(index: number): ControlElement | undefined {
    return this.find<ControlElement>(`[data-index="${index}"]`);
  }

  /** Replaces a child by one of another type or with other settings. */
  override async changePresentation(command: CommandData, element: ControlElement): Promise<void> {
    const index = Number(element.dataset.index);
    const definition = element === this ? undefined : this.config.controls[index];
    if (!definition) return;
    const type = this.componentMapper.getTagNameForType(command.newType) ? command.newType : definition.type;
    const changed = { ...definition, ...command.additionalPropertyChanges, type };
    // The new control gets the same rule result with its first value.
    if (areValuesEqual(changed, definition)) return;
    this.config.controls[index] = changed;
    this.update();
    const child = this.getChild(index);
    await child?.loaded;
    if (command.setFocus) child?.focus();
  }
}

/** The width and height that a definition asks for, as declarations. */
export function getDimensions({ width, height }: ControlDefinition): string {
  return declaration("width", cssLength(width)) + declaration("height", cssLength(height));
}
