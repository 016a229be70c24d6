/*
 * Renders the input fields for the properties that a markup type or tool lets the user pick. The
 * tool registry says which names are picked, and each name leads to a color, choice, reason or
 * takeoff field. Values come in from the caller and every edit goes back through `onChange` as an
 * object with just the changed property, so the caller has to merge it. The user's own reasons are
 * the exception: they are also stored in the preferences, to be offered again later.
 */
import { useState } from "react";
import { useShallow } from "zustand/react/shallow";
import type { Choice } from "#viewer/store";
import { Checkbox, Field, Select, TextInput, useDispatch, useIntl, useSelector } from "#viewer/ui";
import type { ToolProperties } from "../model/markup.ts";
import { splitColor } from "../render/paint.ts";
import { markups, setPreferences } from "../state/markups.ts";
import { selectTakeoffs } from "../state/measure.ts";
import { toolOf } from "../tools/registry.ts";
import { useMarkupName } from "./labels.tsx";

interface PropertyFieldsProps {
  /** The markup type or tool whose picked properties show. */
  type: string;
  values: ToolProperties;
  onChange(changes: ToolProperties): void;
}

/**
 * Values become strings and labels become message ids: group "strokeWidth" with 0.4 gives the
 * value "0.4" and the label "strokeWidth.0.4".
 */
const choicesOf = (group: string, ...values: (string | number)[]): Choice[] =>
  values.map((value) => ({ value: String(value), label: `${group}.${value}` }));

/** A font's `size` is a share of the page's height. These are its points on a letter page. */
const pointsPerSize = 79.2;
/**
 * For 12 points, 12 / 79.2 is 0.1515…, which rounds to "0.152". Going through a number gives the
 * same spelling as `String(values.size)`, which the select needs to find the matching choice.
 */
const fontSizes = [8, 10, 12, 14, 18, 24, 36, 48].map((points) => ({
  value: String(+(points / pointsPerSize).toFixed(3)),
  label: String(points),
}));

const choices = {
  strokeWidth: choicesOf("strokeWidth", 0.1, 0.2, 0.4, 0.8),
  strokeStyle: choicesOf("strokeStyle", "solid", "dash", "dot"),
  font: choicesOf("font", "sans-serif", "serif", "monospace", "cursive"),
  size: fontSizes,
};
const colors = [
  "strokeColor",
  "fill",
  "highlightFill",
  "foregroundColor",
  "backgroundColor",
  "redactionColor",
] as const;
const flags = ["bold", "italic", "underline"] as const;
const standardReasons = [
  "reason.personal",
  "reason.financial",
  "reason.confidential",
  "reason.privileged",
] as const;

/**
 * Also narrows the name's type, so that `values[name]` and `choices[name]` can be looked up with
 * it afterwards.
 */
const isOneOf = <Name extends string>(names: readonly Name[], name: string): name is Name =>
  names.some((one) => one === name);

/** A field for each property that a tool picks. */
export function PropertyFields({ type, values, onChange }: PropertyFieldsProps) {
  const intl = useIntl();
  // The order of the picked names is the order of the fields. A tool that picks none gets an empty
  // block.
  const { pickProperties = [], baseProperties } = toolOf(type);
  const fields = pickProperties.map((name) => {
    const label = intl.formatLabel(`property.${name}`);
    if (isOneOf(colors, name)) {
      // A fill offers opacity only if the tool's base properties hold a truthy `fillOpacity`. The
      // highlight and background colors offer it for every tool, the remaining colors for none.
      const hasOpacity =
        name === "fill"
          ? baseProperties?.fillOpacity
          : name === "highlightFill" || name === "backgroundColor";
      return (
        <ColorField
          key={name}
          label={label}
          value={values[name]}
          hasOpacity={hasOpacity}
          onChange={(color) => onChange({ [name]: color })}
        />
      );
    }
    if (isOneOf(["strokeWidth", "strokeStyle", "font", "size"], name)) {
      // The select works with strings, so widths and sizes are turned back into numbers: "0.4" is
      // reported as 0.4.
      const isNumber = name === "strokeWidth" || name === "size";
      return (
        <Field key={name} label={label}>
          <Select
            value={String(values[name] ?? "")}
            choices={choices[name]}
            placeholder={intl.formatMessage("property.other")}
            onChange={(value) => onChange({ [name]: isNumber ? Number(value) : value })}
          />
        </Field>
      );
    }
    if (name === "reasons")
      return (
        <Reasons key={name} reasons={values.reasons ?? []} onChange={(reasons) => onChange({ reasons })} />
      );
    // A name without a field of its own, such as "bold", ends as false, which React does not
    // render. Picking "bold" brings up all three flags together below the fields.
    return name === "takeoff" && <TakeoffChoice key={name} type={type} values={values} onChange={onChange} />;
  });
  return (
    <div className="qv-ny-markup-fields">
      {fields}
      {pickProperties.includes("bold") && (
        <div className="qv-ny-markup-row qv-ny-markup-flags">
          {flags.map((name) => (
            <Checkbox
              key={name}
              label={intl.formatMessage(`property.${name}`)}
              checked={Boolean(values[name])}
              onChange={(on) => onChange({ [name]: on })}
            />
          ))}
        </div>
      )}
    </div>
  );
}

/**
 * The values are alpha bytes in hex. 20 % of 255 is 51, or "33", and 40 % is 102, or "66".
 */
const opacities: Choice[] = [
  { value: "00", label: "property.none" },
  ...["33", "66", "99", "cc", "ff"].map((value, step) => ({ value, label: `${20 * (step + 1)} %` })),
];

export function ColorField(props: {
  label: string;
  value?: string;
  /**
   * Shows the opacity choice and makes the reported color end in two alpha digits. Without it the
   * color is reported with no alpha.
   */
  hasOpacity?: boolean;
  onChange(color: string): void;
}) {
  const { label, value, hasOpacity, onChange } = props;
  const intl = useIntl();
  // The browser's color input takes no alpha here, so color and opacity are edited apart and
  // joined again when reported.
  const { color, opacity } = splitColor(value);
  // An opacity of 0.4 gives 102 and "66". Zero gives "0", padded to "00", since the color needs
  // two digits and the choices are spelled that way. An opacity of 0.5 gives "80", which is not
  // among the choices.
  const alpha = Math.round(opacity * 255)
    .toString(16)
    .padStart(2, "0");
  // Choosing a color for an invisible fill makes it visible.
  const keptAlpha = hasOpacity ? (opacity === 0 ? "66" : alpha) : "";
  return (
    <div className="qv-ny-field">
      <span>{label}</span>
      <div className="qv-ny-markup-color">
        <input
          type="color"
          aria-label={label}
          value={color}
          onChange={({ target }) => onChange(target.value + keptAlpha)}
        />
        {hasOpacity && (
          <Select
            ariaLabel={intl.formatMessage("property.opacity")}
            value={alpha}
            choices={opacities}
            placeholder={intl.formatMessage("property.other")}
            onChange={(chosen) => onChange(color + chosen)}
          />
        )}
      </div>
    </div>
  );
}

/** The standard reasons and the user's own. One that is typed is added by Enter, or when its field is left. */
function Reasons({ reasons, onChange }: { reasons: string[]; onChange(reasons: string[]): void }) {
  const [intl, dispatch] = [useIntl(), useDispatch()];
  const custom = useSelector((state) => markups.select(state).reasonListCustom);
  const [typed, setTyped] = useState("");
  // A reason is kept as its text in the user's language, not as a message id. One picked in
  // another language therefore appears as a separate entry wherever the texts differ.
  const standard = standardReasons.map((reason) => intl.formatMessage(reason));
  // Taking the reason out first prevents duplicates. Switching on "a" in ["a", "b"] gives ["b",
  // "a"].
  const toggle = (reason: string, on: boolean) =>
    onChange([...reasons.filter((other) => other !== reason), ...(on ? [reason] : [])]);
  // Runs on Enter and again when the field is left. The first run empties the field, so the second
  // finds only blank text and stops.
  function add() {
    const reason = typed.trim();
    if (!reason) return;
    // Remembered apart from the markup, so the reason is still offered after it has been
    // unchecked. The set keeps a repeated one from being listed twice.
    dispatch(setPreferences({ changes: { reasonListCustom: [...new Set([...custom, reason])] } }));
    toggle(reason, true);
    setTyped("");
  }
  // The list joins all three sources, so a reason that only this markup carries is shown too and
  // can be unchecked.
  return (
    <div className="qv-ny-field qv-ny-markup-wide">
      <span>{intl.formatMessage("property.reasons")}</span>
      {[...new Set([...standard, ...custom, ...reasons])].map((reason) => (
        <Checkbox
          key={reason}
          label={reason}
          checked={reasons.includes(reason)}
          onChange={(on) => toggle(reason, on)}
        />
      ))}
      <TextInput
        ariaLabel={intl.formatMessage("property.addReason")}
        placeholder={intl.formatMessage("property.addReason")}
        value={typed}
        onChange={({ target }) => setTyped(target.value)}
        onKeyDown={({ key }) => key === "Enter" && add()}
        onBlur={add}
      />
    </div>
  );
}

function TakeoffChoice({ type, values, onChange }: PropertyFieldsProps) {
  const [intl, nameOf] = [useIntl(), useMarkupName()];
  // The filter runs outside the selector, whose result is compared item by item, so an equal list
  // causes no new render.
  const fitting = useSelector(useShallow(selectTakeoffs)).filter(
    ({ measureType }) => measureType === toolOf(type).measureType,
  );
  // When the value names no fitting takeoff, the last fitting one is shown. This only affects the
  // display: nothing is reported until the user chooses.
  const chosen = fitting.find(({ id }) => id === values.takeoff) ?? fitting.at(-1);
  if (!chosen) return null;
  return (
    <Field label={intl.formatMessage("tool.takeoff")}>
      <Select
        value={chosen.id}
        choices={fitting.map((definition) => ({ value: definition.id, label: nameOf(definition) }))}
        onChange={(takeoff) => onChange({ takeoff })}
      />
    </Field>
  );
}
