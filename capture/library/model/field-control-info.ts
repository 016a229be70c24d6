import { isRecord, readList, readRecord } from "#base/json";
import { assignFromJson, asText, enumOf, JsonObject, type JsonTarget } from "../base/json.ts";
import { PageRectangle } from "./page-rectangle.ts";

export const ControlType = enumOf("TextBox", "ChoiceText", "ListBox", "CheckBox", "Label", "Button");
export type ControlType = keyof typeof ControlType;

export class FieldChoice extends JsonObject {
  value: unknown = "";
  /** What the user sees; by default the value. */
  text = "";

  /** Reads a record or a bare value. */
  constructor(json?: unknown) {
    super();
    this.fromJson(isRecord(json) ? json : { value: json });
    this.text ||= asText(this.value);
  }
}

export const readChoices = (json: unknown): FieldChoice[] =>
  readList(json).map((entry) => new FieldChoice(entry));

/** How a field is shown. */
export class FieldControlInfo extends JsonObject {
  controlType: ControlType = ControlType.TextBox;
  labelText = "";
  tooltip = "";
  choices: FieldChoice[] = [];
  /** Null where the JSON says so. */
  rectangle: PageRectangle | null = new PageRectangle();
  labelRectangle = new PageRectangle();
  multiLine = false;

  constructor(json?: unknown) {
    super();
    if (json) this.fromJson(json);
  }

  get visible(): boolean {
    return this.rectangle?.isEmpty === false;
  }

  get labelVisible(): boolean {
    return this.visible && this.labelRectangle.width > 0 && this.labelRectangle.height > 0;
  }

  override fromJson(json: unknown, target?: JsonTarget): this {
    this.rectangle ??= new PageRectangle();
    assignFromJson(json, this, target, undefined, ["choices"]);
    this.choices = readChoices(readRecord(json).choices);
    this.labelRectangle ??= new PageRectangle();
    return this;
  }
}
