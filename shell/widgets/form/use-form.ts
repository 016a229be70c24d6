import { useId, useState } from "react";
import { afterRelease, isButtonPressed } from "#base/clicks";
import { changedNames, type FormFields, findErrors, type NameOf } from "./form-state.ts";

export interface Form<Values extends object> {
  fields: FormFields<Values>;
  /** As stored. */
  original: Values;
  /** What the user has seen before editing: as `original`, but an edited field keeps what it held at first. */
  began: Values;
  values: Values;
  changed: readonly NameOf<Values>[];
  /** Errors that show: those of fields that were edited and left, and all after a first try to save. */
  errors: ReadonlyMap<NameOf<Values>, string>;
  set<Name extends NameOf<Values>>(name: Name, value: Values[Name]): void;
  leave(name: NameOf<Values>): void;
  discard(): void;
  /** Saves the values, or goes to the first error. When `save` answers true, the changes end that it was given. */
  submit(save: (values: Values) => Promise<boolean>): Promise<void>;
  idOf(name: NameOf<Values>): string;
}

/** Edits of a stored record. `original` may be reloaded meanwhile; edits stay until they are saved or discarded. */
export function useForm<Values extends object>(original: Values, fields: FormFields<Values>): Form<Values> {
  const formId = useId();
  const [edits, setEdits] = useState<Partial<Values>>({});
  const [began, setBegan] = useState<Partial<Values>>({});
  const [left, setLeft] = useState<readonly string[]>([]);
  /** The fields that kept the last try from saving. */
  const [refused, setRefused] = useState<readonly string[]>([]);
  const values = { ...original, ...edits };
  const allErrors = findErrors(fields, values);
  const idOf = (name: NameOf<Values>) => `${formId}${name}`;
  const endEdits = (isEnded: (name: string, value: unknown) => boolean) => {
    setEdits(
      (present) =>
        Object.fromEntries(
          Object.entries(present).filter(([name, value]) => !isEnded(name, value)),
        ) as Partial<Values>,
    );
    setBegan({});
    setLeft([]);
    setRefused([]);
  };
  const discard = () => endEdits(() => true);
  return {
    fields,
    original,
    began: { ...original, ...began },
    values,
    changed: changedNames(original, values),
    errors: new Map(
      [...allErrors].filter(([name]) => refused.includes(name) || (left.includes(name) && name in edits)),
    ),
    set(name, value) {
      setEdits((present) => ({ ...present, [name]: value }));
      setBegan((present) => ({ [name]: original[name], ...present }));
    },
    leave: (name) =>
      afterClick(() => setLeft((present) => (present.includes(name) ? present : [...present, name]))),
    discard,
    async submit(save) {
      const [wrong] = allErrors.keys();
      if (wrong === undefined) {
        // Something else may have been entered since.
        if (await save(values)) endEdits((name, value) => value === values[name as NameOf<Values>]);
        return;
      }
      setRefused([...allErrors.keys()]);
      document.getElementById(idOf(wrong))?.focus();
    },
    idOf,
  };
}

/**
 * Delays showing an error until the mouse button is released: the message shifts the layout, and the click would miss.
 */
function afterClick(show: () => void): void {
  if (isButtonPressed()) afterRelease(show);
  else show();
}
