/** The texts of a control that differ by form locale, and the places where a form keeps them. */
import { isRecord, type JsonRecord } from "#base/json";
import {
  type DesignControl,
  deepCopy,
  getNestedProperty,
  type JsonSchema,
  type LocalizationObject,
} from "#forms/definition";

/** Each key is a path in a control's runtime part and design texts; its value is the path in a schema property. */
const textPaths = {
  displayName: undefined,
  "label.text": "title",
  "title.text": "title",
  placeholder: "qvFormat.placeholder",
  tooltip: "qvFormat.tooltip",
  "table.noRecordsFoundMessage": "qvFormat.noRecordsFoundMessage",
  "fileUpload.button.text": "qvFormat.buttonText",
  "fileUpload.dragAndDropText.text": "qvFormat.dragAndDropText",
};

export type TextKey = keyof typeof textPaths;
export type LocalizableKey = TextKey | "default" | "qvOptions" | "constraintsErrorMessage";

/** The display name is the name of the control's type, which follows the designer's locale. */
const editableTextKeys = (Object.keys(textPaths) as TextKey[]).filter((key) => key !== "displayName");

const isTextKey = (key: string): key is TextKey => Object.hasOwn(textPaths, key);

function textAt(holder: unknown, path: string | undefined): string | undefined {
  const value = getNestedProperty(holder, path);
  return typeof value === "string" ? value : undefined;
}

/** The key of the text at a path such as "runtime.label.text". */
export function getTextKey(propertyPath: string): TextKey | undefined {
  return editableTextKeys.find((key) => propertyPath === `runtime.${key}`);
}

/** The texts that the control has. A default placeholder is none: it is computed. */
export function getOwnTexts({ runtime }: DesignControl): [key: TextKey, text: string][] {
  return editableTextKeys.flatMap((key) => {
    const text = key === "placeholder" && runtime.useDefaultPlaceholder ? undefined : textAt(runtime, key);
    return text === undefined ? [] : [[key, text]];
  });
}

export function extractPropertyValueInDesignControlObject(
  texts: LocalizationObject | undefined,
  key: LocalizableKey,
): string | undefined {
  const text = isTextKey(key) ? textAt(texts, key) : undefined;
  return key === "displayName" ? text || undefined : text;
}

export function extractLocalizedPropertyFromSchemaPropertyObject(
  property: JsonSchema | undefined,
  key: LocalizableKey,
): unknown {
  if (isTextKey(key)) return textAt(property, textPaths[key]);
  return key === "constraintsErrorMessage"
    ? textAt(property, "qvExpressions.message")
    : deepCopy(property?.[key]);
}

/** Writes a text into design texts or a runtime part, with the records on its way. Other keys are ignored. */
export function setLocalizedDesignProperty(key: string, texts: object, text: string): void {
  if (!isTextKey(key)) return;
  const names = key.split(".");
  let holder = texts as JsonRecord;
  for (const name of names.slice(0, -1)) {
    holder[name] ??= {};
    holder = holder[name] as JsonRecord;
  }
  holder[names.at(-1) ?? key] = text;
}

/** Removes a text from design texts, with the records that it leaves empty. */
export function removeLocalizedDesignProperty(key: string, texts: object | undefined): void {
  const [name = "", ...others] = key.split(".");
  const inner = getNestedProperty(texts, name);
  if (others.length > 0 && isRecord(inner)) {
    removeLocalizedDesignProperty(others.join("."), inner);
    if (Object.keys(inner).length > 0) return;
  }
  if (texts) Reflect.deleteProperty(texts, name);
}
