import { useState } from "react";
import type { ContentObject } from "#content/objects";
import { changedNames, type Form, type Load, useForm } from "#shell/widgets";
import type { Attribute } from "./attribute.ts";
import {
  isPlainType,
  type RequiredTrait,
  requiredTraits,
  traitAttributes,
  typeAttributes,
  useDefinitions,
} from "./definitions.ts";
import { checkField } from "./field-value.ts";
import {
  buildModel,
  editedMembers,
  type FieldValues,
  type ObjectMembers,
  type ObjectModel,
  storedValues,
  type TraitEntry,
} from "./object-model.ts";

interface ObjectFormOptions {
  /** System name of the type; "" while none is chosen. */
  type: string;
  /** What the object has besides its attributes, see `textAttribute`. */
  own?: readonly Attribute[];
  /** The attributes of the type, where they are known already. */
  attributes?: readonly Attribute[];
  /** The stored object, or the members that a new one begins with. */
  object: ObjectMembers | ContentObject;
  /** The object doesn't exist yet. */
  isNew: boolean;
}

/** A form for an object: what every object has, the attributes of its type, and its traits. */
export interface ObjectForm extends Form<FieldValues> {
  type: string;
  model: ObjectModel;
  traits: readonly TraitEntry[];
  /** One that is being entered. "Save" adds it first, so that its fields show. */
  newTrait: NewTrait | undefined;
  setNewTrait(trait: NewTrait | undefined): void;
  /** Whether `newTrait` can be added. */
  canAddTrait: boolean;
  addTrait(): void;
  removeTrait(trait: TraitEntry): void;
  /** The definitions of the type and of all traits are known. */
  isReady: boolean;
  /** A load of definitions that failed. */
  failedLoad: Load<unknown> | undefined;
  /** What the fields would hold for another state of the object. */
  valuesOf(object: ContentObject): FieldValues;
  /** What a request must carry: all that is new, and what was changed, or else how `values` differ from `latest`. */
  members(values?: FieldValues, latest?: FieldValues): ObjectMembers;
}

type NewTrait = Pick<TraitEntry, "definition" | "name">;

const none: readonly never[] = [];

const isSame = (one: NewTrait, other: NewTrait): boolean =>
  one.definition === other.definition && one.name === other.name;

const isAmong = (traits: readonly TraitEntry[], trait: NewTrait): boolean =>
  traits.some((one) => isSame(one, trait));

const traitKey = ({ definition, name }: TraitEntry): string => `traits__${definition}__${name}`;

export function useObjectForm({
  type,
  own = none,
  attributes: given,
  object,
  isNew,
}: ObjectFormOptions): ObjectForm {
  const [added, setAdded] = useState<readonly TraitEntry[]>(none);
  const [removed, setRemoved] = useState<readonly TraitEntry[]>(none);
  const [newTrait, setNewTrait] = useState<NewTrait>();
  const isPlain = isPlainType(type);

  const refresh = { refresh: true };
  const ofType = useDefinitions(typeAttributes, given || isPlain ? none : [type], refresh);
  const attributes = given ?? (isPlain ? none : ofType.rows[type]);
  const ofRequired = useDefinitions(requiredTraits, isPlain || !attributes ? none : [type], refresh);
  const required = isPlain ? none : ofRequired.rows[type];

  const stored = storedTraits(object, required, isNew);
  // An added trait may be stored meanwhile, by a save whose response was lost.
  const traits = [...stored.filter((trait) => !isAmong([...removed, ...added], trait)), ...added];
  const definitions = traits.map(({ definition }) => definition);
  const ofTraits = useDefinitions(traitAttributes, definitions, refresh);

  const model = buildModel({
    own,
    attributes: attributes ?? none,
    traits,
    attributesOfTrait: (definition) => ofTraits.rows[definition] ?? none,
    isNew,
  });
  const fields = Object.fromEntries(
    [...model].map(([key, { attribute, readOnly }]) => [
      key,
      {
        label: attribute.displayName,
        required: attribute.required && !readOnly,
        check: (value: FieldValues[string]) => (readOnly ? undefined : checkField(attribute, value)),
      },
    ]),
  );
  const form = useForm<FieldValues>(storedValues(model, object), fields);
  const changed = form.changed.filter((key) => model.has(key));
  const forgetTraits = () => {
    setAdded(none);
    setRemoved(none);
  };

  const entered = { definition: newTrait?.definition ?? "", name: newTrait?.name.trim() ?? "" };
  const canAddTrait = entered.definition !== "" && entered.name !== "" && !isAmong(traits, entered);
  const addTrait = () => {
    setNewTrait(undefined);
    // One that was only removed here comes back as it is stored.
    if (isAmong(removed, entered)) setRemoved(removed.filter((gone) => !isSame(gone, entered)));
    else setAdded([...added, { ...entered, noDelete: false, isNew: true }]);
  };

  const lists = [attributes, required, ...definitions.map((definition) => ofTraits.rows[definition])];
  return {
    ...form,
    type,
    model,
    traits,
    changed: [...changed, ...removed.map(traitKey), ...added.map(traitKey)],
    newTrait,
    setNewTrait,
    canAddTrait,
    addTrait,
    removeTrait(trait) {
      if (added.includes(trait)) setAdded(added.filter((one) => one !== trait));
      else setRemoved([...removed, trait]);
    },
    isReady: !lists.includes(undefined),
    failedLoad: [ofType.load, ofRequired.load, ofTraits.load].find(({ status }) => status === "failed"),
    discard() {
      form.discard();
      forgetTraits();
    },
    async submit(save) {
      if (canAddTrait) return addTrait();
      await form.submit(async (values) => {
        const saved = await save(values);
        if (saved) forgetTraits();
        return saved;
      });
    },
    valuesOf: (latest) => storedValues(model, latest),
    members: (values = form.values, latest) =>
      editedMembers({
        model,
        values,
        changed: latest ? changedNames(latest, values) : changed,
        traits,
        removedTraits: removed,
      }),
  };
}

/**
 * The traits that an object has, and those that its type requires: a new object lacks them, and so does one that is older
 * than the requirement. None can go while the requirements are unknown.
 */
function storedTraits(
  { traits = {} }: ObjectFormOptions["object"],
  required: readonly RequiredTrait[] | undefined,
  isNew: boolean,
): TraitEntry[] {
  const present = Object.entries(traits).flatMap(([definition, instances]) =>
    Object.keys(instances)
      .filter((name) => instances[name] !== null)
      .map((name): TraitEntry => ({ definition, name, noDelete: !required, isNew })),
  );
  const needed = (required ?? none).map(
    (trait): TraitEntry => ({ ...trait, noDelete: true, isNew: isNew || !isAmong(present, trait) }),
  );
  return [...needed, ...present.filter((trait) => !isAmong(needed, trait))];
}
