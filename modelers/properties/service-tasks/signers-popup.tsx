/*
 * Edits who gets a signature request and its subject and message in one popup, either as a wizard
 * with two steps or with two free tabs, depending on the editor variant. One `SignersDraft` holds
 * everything, including the open step, and each part of the form replaces it through `onChange`.
 * `readSigners` makes the draft from the property's value and the task's other values,
 * `toPersonalize` checks the recipients, and `writeSigners` turns the draft back into stored
 * values.
 */
import { Fragment, useEffect, useRef } from "react";
import { classNames } from "#base/class-names";
import {
  type EditorVariant,
  type FormProps,
  type PropertyPopup,
  popupEditor,
  useEditorVariant,
} from "#modelers/frame";
import { Icon, RadioGroup, TabStrip, TextInput } from "#modelers/kit";
import { SignerList } from "./signer-list.tsx";
import { readSigners, type SignersDraft, toPersonalize, withSignerSource, writeSigners } from "./signers.ts";
import { valuesOf } from "./task-values.ts";

/**
 * The ids are the values of `activeTab`, and the order gives the step numbers and which step
 * counts as completed.
 */
const steps = [
  { id: "recipients", title: "Recipients" },
  { id: "personalize", title: "Personalize" },
] as const;

const sources = [
  { value: "list", label: "List of signers" },
  { value: "variable", label: "Process variable" },
];

const wizard = "signers-cfg-popup-wizard";

function SignersForm(props: FormProps<SignersDraft>) {
  const { draft, onChange } = props;
  const { activeTab } = draft;
  const { isWizard } = useEditorVariant().signature;
  const body = useRef<HTMLDivElement>(null);
  // The dependencies leave out the rest of the draft, so typing doesn't move the focus; only
  // opening the popup or changing the step does. On the recipients step the target is the first
  // checked control, on the other one the first input. Without a wizard the effect does nothing.
  useEffect(() => {
    // "Back" disappears with the focus on it, and after "Next" typing goes on here.
    if (isWizard)
      body.current?.querySelector<HTMLElement>(activeTab === "recipients" ? ":checked" : "input")?.focus();
  }, [activeTab, isWizard]);
  return (
    <div ref={body}>
      {isWizard ? (
        <StepIndicator active={steps.findIndex(({ id }) => id === activeTab)} />
      ) : (
        <TabStrip
          label="Signature request"
          active={activeTab}
          tabs={steps}
          onChange={(tab) => onChange({ ...draft, activeTab: tab })}
        />
      )}
      {activeTab === "recipients" ? <Recipients {...props} /> : <Personalize {...props} />}
    </div>
  );
}

/**
 * Steps before `active` get a check mark, the others their number from 1. On "Personalize"
 * `active` is 1, so the first step is completed, the connector before the second is marked as
 * passed and the second shows a 2. On "Recipients" it is 0, and the badges are 1 and 2.
 */
const StepIndicator = ({ active }: { readonly active: number }) => (
  <div className={`${wizard}-steps`}>
    <ol className={`${wizard}-steps-row`}>
      {steps.map(({ id, title }, index) => (
        <Fragment key={id}>
          {index > 0 && (
            <li
              className={classNames(`${wizard}-connector`, index <= active && `${wizard}-connector--success`)}
              aria-hidden="true"
            />
          )}
          <li
            className={classNames(
              `${wizard}-step`,
              index === active && `${wizard}-step--active`,
              index < active && `${wizard}-step--completed`,
            )}
            aria-current={index === active && "step"}
          >
            <span className={`${wizard}-step__badge`}>
              {index < active ? <Icon name="check" /> : index + 1}
            </span>
            <span className={`${wizard}-step__label`}>{title}</span>
          </li>
        </Fragment>
      ))}
    </ol>
  </div>
);

/**
 * `undefined` alone means the list. An empty string is still the variable source, so clearing the
 * name keeps the text field open. Where the variant doesn't offer variables, the radio buttons are
 * hidden, but a variable that is already stored can still be edited.
 */
const Recipients = ({ draft, onChange }: FormProps<SignersDraft>) => (
  <div className="signers-recipients">
    {useEditorVariant().signature.offersVariable && (
      <div className="signer-source-widget">
        <RadioGroup
          label="Signers from"
          className="signer-source-radios"
          optionClassName={() => "signer-radio-label"}
          value={draft.multiSignersVariable === undefined ? "list" : "variable"}
          options={sources}
          onChange={(source) => onChange(withSignerSource(draft, source === "variable"))}
        />
      </div>
    )}
    {draft.multiSignersVariable === undefined ? (
      <SignerList list={draft.signers} onChange={(signers) => onChange({ ...draft, signers })} />
    ) : (
      <TextInput
        label="Variable name"
        isRequired
        value={draft.multiSignersVariable}
        onChange={(multiSignersVariable) => onChange({ ...draft, multiSignersVariable })}
      />
    )}
  </div>
);

const Personalize = ({ draft, onChange }: FormProps<SignersDraft>) => (
  <div className="signers-personalize">
    <div className="personalize-form">
      <TextInput
        label="Subject"
        value={draft.subject}
        onChange={(subject) => onChange({ ...draft, subject })}
      />
      <TextInput
        label="Message"
        lines={11}
        value={draft.message}
        onChange={(message) => onChange({ ...draft, message })}
      />
    </div>
  </div>
);

/** Who gets a signature request, then its subject and message. */
export const signatureSigners = ({ signature }: EditorVariant): PropertyPopup => ({
  type: "signature-signers-configuration",
  ...popupEditor<SignersDraft>({
    className: "signers-cfg-popup",
    ownsErrors: true,
    // The subject and message are separate properties of the task, which is why reading needs the
    // shape's values besides the property's own.
    read: (value, { shape }) => readSigners(value, valuesOf(shape)),
    write: (draft, { value, shape }) => {
      // Tabs can be left unchecked, unlike the first step of the wizard.
      const { error, draft: checked } = toPersonalize(draft);
      // On an error the draft goes back to the recipients, with the signer at fault selected by
      // `toPersonalize`. On success the original `draft` is written, because the check changes
      // only `activeTab`, which isn't stored.
      return error
        ? { error, draft: { ...checked, activeTab: "recipients" } }
        : writeSigners(draft, value, valuesOf(shape), signature);
    },
    // With tabs there is neither a next nor a back step. In the wizard, going on runs the check
    // and can fail with an error, while going back keeps the draft as it is and checks nothing.
    stepOf: (draft) => {
      if (!signature.isWizard) return {};
      return draft.activeTab === "recipients"
        ? { next: () => toPersonalize(draft) }
        : { back: () => ({ ...draft, activeTab: "recipients" }) };
    },
    Form: SignersForm,
  }),
});
