/*
 * Lists the takeoff definitions with their totals and edits one of them in a modal form. The
 * list's edit and new buttons dispatch `editTakeoff` with a definition, and the modal picks it up
 * from the measure state as `edited`. What the user changes is kept as text in the form values of
 * `takeoffModal`, on top of `edited`. Each render of the modal merges the two into a complete
 * definition, which reaches the markups when the user confirms, so cancelling dispatches no change
 * to them.
 */
import { PencilSimpleIcon } from "@phosphor-icons/react";
import { useShallow } from "zustand/react/shallow";
import { readText } from "#base/json";
import { typedNumber, writeDigits } from "#base/number";
import { closeModalVisible, forms, modals, selectActivePid, setFormTrackingValues } from "#viewer/store";
import {
  Button,
  Field,
  IconButton,
  Select,
  ShadowModal,
  TextInput,
  useSelector,
  useViewerStore,
} from "#viewer/ui";
import type { Markup, MeasureType } from "../model/markup.ts";
import { splitColor } from "../render/paint.ts";
import { addMarkups, deleteMarkups, markups, selectMarkups, updateMarkups } from "../state/markups.ts";
import { editTakeoff, measure, selectTakeoffs, takeoffModal } from "../state/measure.ts";
import { newTakeoff } from "../state/new-markup.ts";
import { formatMeasurement, takeoffUnits } from "../tools/measurement.ts";
import { useMarkupName } from "./labels.tsx";
import { DeleteButton, Section } from "./pane-parts.tsx";
import { ColorField } from "./property-fields.tsx";

const measureTypes: MeasureType[] = ["length", "area", "count"];

/** The document's takeoff definitions with the totals of their marks. */
export function TakeoffList() {
  const { intl, dispatch, getState } = useViewerStore();
  const nameOf = useMarkupName();
  // Undefined while no publication is active. The button for a new takeoff is then disabled, so a
  // click can't create a definition with the empty fallback pid.
  const pid = useSelector(selectActivePid);
  const all = useSelector(selectMarkups);
  const definitions = useSelector(useShallow(selectTakeoffs));
  // A mark belongs to a definition when its `takeoff` holds the definition's id. The same marks
  // give the total and the count in the delete question.
  const marksOf = ({ id }: Markup) => all.filter(({ takeoff }) => takeoff === id);
  return (
    <Section title={intl.formatMessage("takeoffs.title")}>
      {definitions.length === 0 && (
        <p className="qv-ny-markup-hint">{intl.formatMessage("takeoffs.empty")}</p>
      )}
      {definitions.map((definition) => (
        <div key={definition.id} className="qv-ny-markup-entry">
          <i
            className="qv-ny-markup-swatch"
            style={{ background: splitColor(definition.takeoffColor).color }}
          />
          <span>{[definition.category, nameOf(definition)].filter(Boolean).join(": ")}</span>
          <b>{formatMeasurement(definition, marksOf(definition))}</b>
          <IconButton
            icon={<PencilSimpleIcon />}
            tooltip={intl.formatMessage("takeoffs.edit")}
            onClick={() => dispatch(editTakeoff({ definition }))}
          />
          <DeleteButton
            id={definition.id}
            label={intl.formatMessage("takeoffs.delete")}
            question={intl.formatMessage("takeoffs.deleteQuestion", {
              name: nameOf(definition),
              count: marksOf(definition).length,
            })}
            onDelete={() => dispatch(deleteMarkups({ markups: [definition] }))}
          />
        </div>
      ))}
      <Button
        primary={false}
        disabled={pid === undefined}
        onClick={() =>
          dispatch(editTakeoff({ definition: newTakeoff(getState(), pid ?? "", { measureType: "length" }) }))
        }
      >
        {intl.formatMessage("takeoffs.new")}
      </Button>
    </Section>
  );
}

export function TakeoffModal() {
  const { intl, dispatch } = useViewerStore();
  // Falsy while the modal is closed, even if the measure state still holds a definition.
  const edited = useSelector((state) => modals.select(state)[takeoffModal] && measure.select(state).edited);
  const typed = useSelector((state) => forms.select(state)[takeoffModal]?.values);
  // False for a definition that the markups don't hold yet. This decides the title, whether the
  // measure type can still change, and whether applying updates or adds.
  const exists = useSelector((state) => Boolean(edited && markups.select(state).byId[edited.id]));
  // Stands below the hooks, because React needs the same hooks in every render. The code after it
  // can rely on a definition.
  if (!edited) return null;

  type Name =
    "title" | "category" | "takeoffColor" | "measureType" | "system" | "units" | "precision" | "scale";
  // A typed text wins over the definition's own value, even when it is empty, so a field can be
  // cleared without the old value coming back.
  const value = (name: Name) => readText(typed?.[name] ?? edited[name]);
  // Keeps the raw text while the user types, so that an unfinished "1:" isn't rewritten. Before
  // that it shows the stored scale, or 1 if there is none, without grouping: 1000 gets no
  // thousands separator.
  const typedScale = readText(typed?.scale ?? writeDigits(String(edited.scale ?? 1), { useGrouping: false }));
  // Spreads the earlier entries first, so that a change to one field carries the others along.
  const set = (changes: Partial<Record<Name, string>>) =>
    dispatch(setFormTrackingValues({ form: takeoffModal, values: { ...typed, ...changes } }));
  const label = (name: Name) => intl.formatMessage(`property.${name}`);
  const unitsOf = (system: string) => Object.keys(takeoffUnits[system] ?? {});
  const input = (name: Name, text = value(name)) => (
    <Field label={label(name)}>
      <TextInput value={text} onChange={({ target }) => set({ [name]: target.value })} />
    </Field>
  );
  // Units depend on the system, so choosing another system also selects its first unit. Otherwise
  // the old unit would stay selected without being among the choices. The measure type is locked
  // once the definition exists.
  const select = (name: Name, values: string[], hasTexts = false) => (
    <Field label={label(name)}>
      <Select
        value={value(name)}
        choices={values.map((choice) => ({ value: choice, label: hasTexts ? `${name}.${choice}` : choice }))}
        disabled={name === "measureType" && exists}
        onChange={(choice) =>
          set({ [name]: choice, ...(name === "system" && { units: unitsOf(choice)[0] }) })
        }
      />
    </Field>
  );
  // Plans give it as "1:100".
  const scale = typedNumber(typedScale.replace(/^\s*1\s*:/, "")) ?? 0;
  // Starts from `edited` to keep the id and the fields that the form doesn't show. A scale typed
  // as "1:100" loses its "1:" and becomes 100, and text that gives no number becomes 0, which
  // disables the confirming button, as does a title of nothing but spaces. For "count" the
  // measuring fields are hidden, but their values stay in the definition.
  const definition: Markup = {
    ...edited,
    title: value("title").trim(),
    category: value("category").trim(),
    takeoffColor: value("takeoffColor"),
    measureType: measureTypes.find((type) => type === value("measureType")),
    system: value("system"),
    units: value("units"),
    precision: Number(value("precision")),
    scale,
  };
  function apply() {
    dispatch(exists ? updateMarkups([definition]) : addMarkups({ markups: [definition] }));
    dispatch(closeModalVisible());
  }
  return (
    <ShadowModal
      title={intl.formatMessage(exists ? "takeoffs.edit" : "takeoffs.new")}
      actions={
        <>
          <Button primary={false} onClick={() => dispatch(closeModalVisible())}>
            {intl.formatMessage("markups.cancel")}
          </Button>
          <Button disabled={!definition.title || !(scale > 0 && Number.isFinite(scale))} onClick={apply}>
            {intl.formatMessage(exists ? "markups.apply" : "takeoffs.create")}
          </Button>
        </>
      }
    >
      <div className="qv-ny-markup-fields">
        {input("title")}
        {input("category")}
        {select("measureType", measureTypes, true)}
        <ColorField
          label={label("takeoffColor")}
          value={value("takeoffColor")}
          onChange={(takeoffColor) => set({ takeoffColor })}
        />
        {definition.measureType !== "count" && (
          <>
            {select("system", Object.keys(takeoffUnits), true)}
            {select("units", unitsOf(value("system")))}
            {select("precision", ["0", "1", "2", "3"])}
            {input("scale", typedScale)}
          </>
        )}
      </div>
    </ShadowModal>
  );
}
