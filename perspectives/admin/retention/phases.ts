import { isRecord, type JsonRecord, readList, readRecord, readText } from "#base/json";

export interface SearchRule {
  actionType: "SEARCH";
  category: string;
  type: string;
  /** An attribute path. */
  attribute: string;
}

/** A phase of a retention policy. Members that aren't named here stay as the policy holds them. */
export interface Phase {
  /** The attributes whose dates the phase counts from. */
  baseDate?: string[];
  /** Attribute path of the event that triggers the phase, and the objects that it happens to. */
  eventRule?: string;
  triggerCategory?: string;
  triggerType?: string;
  taggingAttribute?: string;
  searchRules?: SearchRule[];
}

/** A phase as the service has it. What is no entry of a list is left out. */
export function readPhase(value: unknown): Phase {
  const phase = readRecord(value);
  const { baseDate, searchRules } = phase;
  return {
    ...phase,
    ...(baseDate ? { baseDate: [baseDate].flat().map(readText).filter(Boolean) } : {}),
    ...(searchRules ? { searchRules: readList(searchRules).filter(isRecord).map(readSearchRule) } : {}),
  };
}

const readSearchRule = (rule: JsonRecord): SearchRule => ({
  ...rule,
  actionType: "SEARCH",
  category: readText(rule.category),
  type: readText(rule.type),
  attribute: readText(rule.attribute),
});

/** What the attribute picker hands to the phase editor. */
export interface PickedAttribute {
  option: "type" | "trait";
  category: string;
  type: string;
  trait: string;
  instance: string;
  attribute: string;
  system: boolean;
}

export type Purpose = "baseDate" | "eventTrigger" | "taggingAttribute" | "searchRules";

/** Operation codes of `editList`. Any other code replaces the entry. */
export const listOperation = { replace: 0, remove: -1, append: -2, up: -3, down: -4 } as const;

/** A copy of the list after an operation on the entry at `index`. A move beyond an end changes nothing. */
export function editList<Entry>(
  list: readonly Entry[],
  value: Entry,
  index: number,
  operation: number,
): Entry[] {
  const swap = (other: number) =>
    other in list ? list.with(index, list[other] as Entry).with(other, list[index] as Entry) : [...list];
  switch (operation) {
    case listOperation.append:
      return [...list, value];
    case listOperation.remove:
      return list.toSpliced(index, 1);
    case listOperation.up:
      return swap(index - 1);
    case listOperation.down:
      return swap(index + 1);
    default:
      return list.toSpliced(index, 1, value);
  }
}

function attributePath({ option, trait, instance, attribute, system }: PickedAttribute): string {
  if (option === "trait") return `traits.${trait}.${instance}.${attribute}`;
  return system ? attribute : `properties.${attribute}`;
}

/** The phase with a picked attribute. In a list it takes the place `index`, which may be the one after the last. */
export function applyPick(phase: Phase, purpose: Purpose, index: number, picked: PickedAttribute): Phase {
  const { category, type } = picked;
  const attribute = attributePath(picked);
  switch (purpose) {
    case "baseDate": {
      const entry = type === "cms_any" ? attribute : `TYPE:${type}:${attribute}`;
      return { ...phase, baseDate: editList(phase.baseDate ?? [], entry, index, listOperation.replace) };
    }
    case "eventTrigger":
      return { ...phase, eventRule: attribute, triggerCategory: category, triggerType: type };
    case "taggingAttribute":
      return { ...phase, taggingAttribute: attribute };
    case "searchRules": {
      const rule: SearchRule = { actionType: "SEARCH", category, type, attribute };
      return { ...phase, searchRules: editList(phase.searchRules ?? [], rule, index, listOperation.replace) };
    }
  }
}

export interface AttributeChoice {
  name: string;
  displayName: string;
  type: string;
  system: boolean;
}

/** Which attributes the picker offers: dates alone, all, or all but the service's own. */
export type PickerMode = "dates" | "system" | "own";

/** The attributes of a definition that the picker offers, sorted by their display names. */
export function attributeChoices(attributes: readonly JsonRecord[], mode: PickerMode) {
  const single: AttributeChoice[] = [];
  const repeating: AttributeChoice[] = [];
  for (const attribute of attributes) {
    const name = readText(attribute.name);
    const type = readText(attribute.data_type);
    const system = attribute.system === true;
    const isOwn = !system && attribute.internal !== true;
    if (mode === "dates" && type !== "date") continue;
    if (mode === "own" && !isOwn && name !== "name" && name !== "description") continue;
    const list = isOwn && attribute.repeating === true ? repeating : single;
    list.push({ name, displayName: readText(attribute.display_name) || name, type, system });
  }
  const byName = (one: AttributeChoice, other: AttributeChoice) =>
    one.displayName.localeCompare(other.displayName);
  return { single: single.sort(byName), repeating: repeating.sort(byName) };
}

export const searchRuleText = ({ type, attribute }: SearchRule): string =>
  type ? `${type}: ${attribute}` : attribute;

export const eventText = ({ triggerType, eventRule }: Phase): string =>
  eventRule ? [triggerType, eventRule].filter(Boolean).join(": ") : "";
