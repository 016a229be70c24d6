import { useState } from "react";
import { useShallow } from "zustand/react/shallow";
import { type JsonRecord, readList, readRecord, readText } from "#base/json";
import { typedNumber } from "#base/number";
import {
  type Choice,
  closeModalVisible,
  type ExportFormItem,
  forms,
  layout,
  modals,
  readComponents,
  selectActivePublication,
  setFormTrackingValues,
} from "#viewer/store";
import {
  Button,
  Checkbox,
  Field,
  Select,
  ShadowModal,
  Stylesheet,
  TextInput,
  useIntl,
  useSelector,
  useViewerStore,
} from "#viewer/ui";
import type { Banner } from "./banners.ts";
import styles from "./export.css?inline";
import {
  choiceFields,
  type ExportValues,
  formatOf,
  parsePageRange,
  readChoices,
  readFields,
  readValues,
  selectExportFormats,
} from "./export-form.ts";
import { exportDocument } from "./exporting.ts";

export const exportModal = "export";

const bannerLocations = [
  "TopLeft",
  "TopCenter",
  "TopRight",
  "BottomLeft",
  "BottomCenter",
  "BottomRight",
  "Watermark",
];
const resolutions = [72, 100, 150, 200, 300, 400, 600];

interface FormProps {
  values: ExportValues;
  change(changes: Partial<ExportValues>): void;
}

/** One dialog for all export dialogs of the layout, with a choice between them. */
export function ExportDialogs() {
  return useSelector((state) => modals.select(state)[exportModal]) ? <ExportDialog /> : null;
}

function ExportDialog() {
  const store = useViewerStore();
  const { dispatch, intl } = store;
  const document = useSelector(layout.select);
  const named = useSelector(useShallow(selectExportFormats));
  const dialogs = named.length > 0 ? named : ["pdf", "tiff"];
  // They stay chosen for the next time, which may be a second try.
  const chosen = readRecord(useSelector((state) => forms.select(state)[exportModal]?.values));
  const choose = (changes: JsonRecord) =>
    dispatch(setFormTrackingValues({ form: exportModal, values: { ...chosen, ...changes } }));
  const dialog = dialogs.find((name) => name === chosen.dialog) ?? dialogs[0] ?? "pdf";
  const form = `${dialog}Export`;
  const entered = useSelector((state) => forms.select(state)[form]?.values);
  const pageCount = useSelector((state) => selectActivePublication(state)?.pageCount ?? 0);
  const values = readValues(document[`${form}Defaults`], entered);
  const change = (changes: Partial<ExportValues>) =>
    dispatch(setFormTrackingValues({ form, values: { ...entered, ...changes } }));
  const labelled = useLabels();
  const actions = labelled(
    readList(document.pdfExportActions)
      .map(readRecord)
      .map(({ id, label }) => ({ value: id, label })),
    "download",
  );
  const action = (actions.find(({ value }) => value === chosen.action) ?? actions[0])?.value ?? "";
  const isRangeInvalid =
    !["all", "current"].includes(values.pageOutput) && !parsePageRange(values.pageRange, pageCount);

  function submit() {
    dispatch(closeModalVisible());
    void exportDocument(store, formatOf(dialog), action, values);
  }

  return (
    <ShadowModal
      title={intl.formatLabel(readText(readRecord(document[form]).title) || "Export.title")}
      actions={
        <>
          <Button primary={false} onClick={() => dispatch(closeModalVisible())}>
            {intl.formatMessage("cancel")}
          </Button>
          <Button disabled={isRangeInvalid} onClick={submit}>
            {intl.formatMessage("Export.submit")}
          </Button>
        </>
      }
    >
      <Stylesheet css={styles} />
      <div className="qv-ny-form-columns">
        <Field label={intl.formatMessage("Export.format")}>
          <Select
            value={dialog}
            choices={labelled(dialogs, "")}
            onChange={(name) => choose({ dialog: name })}
          />
        </Field>
        <Field label={intl.formatMessage("Export.action")}>
          <Select value={action} choices={actions} onChange={(id) => choose({ action: id })} />
        </Field>
      </div>
      <FormItems items={readFields(document[form], dialog)} values={values} change={change} />
      {isRangeInvalid && (
        <p className="qv-ny-form-hint" role="status">
          {intl.formatMessage("Export.invalidRange", { pageCount })}
        </p>
      )}
    </ShadowModal>
  );
}

/** Reads an option list of the layout, else the blank-separated defaults. An option without a label gets ours. */
function useLabels(): (list: unknown, defaults: string) => Choice[] {
  const intl = useIntl();
  return (list, defaults) =>
    readChoices(readList(list).length > 0 ? list : defaults.split(" ")).map(({ value, label }) => {
      const id = `Export.option.${value}`;
      const known = intl.formatLabel(id) === id ? value : id;
      return { value, label: label && label !== value ? label : known };
    });
}

function FormItems({ items, ...form }: FormProps & { items: ExportFormItem[] }) {
  // biome-ignore lint/suspicious/noArrayIndexKey: the items have no identity but their place
  return items.map((item, position) => <FormItem key={position} item={item} {...form} />);
}

function FormItem({ item: { component, title, fields }, ...form }: FormProps & { item: ExportFormItem }) {
  const intl = useIntl();
  const { values, change } = form;
  const label = intl.formatLabel(title || `Export.${component}`);
  const children = <FormItems items={readComponents(fields)} {...form} />;
  switch (component) {
    case "FormColumns":
      return <div className="qv-ny-form-columns">{children}</div>;
    case "FormSection":
      return <div className="qv-ny-form-section">{children}</div>;
    case "FieldSet":
      return (
        <fieldset className="qv-ny-form-section">
          {title && <legend>{label}</legend>}
          {children}
        </fieldset>
      );
    case "IncludeMarkups":
      return (
        <Checkbox
          label={label}
          checked={values.includeMarkups}
          onChange={(includeMarkups) => change({ includeMarkups })}
        />
      );
    case "Resolution":
      return (
        <Field label={label}>
          <Select
            value={String(values.dpi)}
            choices={readChoices(resolutions)}
            onChange={(dpi) => change({ dpi: Number(dpi) })}
          />
        </Field>
      );
    case "Banners":
      return <BannerFields label={label} {...form} />;
    default:
      return Object.hasOwn(choiceFields, component) ? (
        <ChoiceField name={component as keyof typeof choiceFields} label={label} {...form} />
      ) : null;
  }
}

function ChoiceField({
  name,
  label,
  values,
  change,
}: FormProps & { name: keyof typeof choiceFields; label: string }) {
  const intl = useIntl();
  const { value, list, options } = choiceFields[name];
  const choices = useLabels()(useSelector(layout.select)[list], options);
  return (
    <div className="qv-ny-form-section">
      <Field label={label}>
        <Select
          value={values[value]}
          choices={choices}
          placeholder={intl.formatMessage("Export.default")}
          onChange={(chosen) => change({ [value]: chosen })}
        />
      </Field>
      {name === "PageOutput" && !["all", "current"].includes(values.pageOutput) && (
        <TextInput
          value={values.pageRange}
          ariaLabel={intl.formatMessage("Export.option.range")}
          placeholder="1-3, 5"
          onChange={({ target }) => change({ pageRange: target.value })}
        />
      )}
    </div>
  );
}

interface SizeInputProps {
  size: number | undefined;
  ariaLabel: string;
  onChange(size: number | undefined): void;
}

/** A number stays as it was typed until the field is left, so that "12.5" doesn't become 125. */
function SizeInput({ size, ariaLabel, onChange }: SizeInputProps) {
  const intl = useIntl();
  const [typed, setTyped] = useState<string>();
  return (
    <TextInput
      value={typed ?? (size || "")}
      inputMode="numeric"
      placeholder={intl.formatMessage("Export.banner.size")}
      ariaLabel={ariaLabel}
      onChange={({ target }) => {
        setTyped(target.value);
        const size = typedNumber(target.value);
        onChange(size && Number.isInteger(size) ? size : undefined);
      }}
      onBlur={() => setTyped(undefined)}
    />
  );
}

function BannerFields({ label, values: { banners }, change }: FormProps & { label: string }) {
  const intl = useIntl();
  const fonts = useLabels()(useSelector(layout.select).fontOptions, "sans-serif serif cursive monospace");
  const [startsOpen] = useState(Object.values(banners).some((banner) => banner?.text));
  return (
    <details className="qv-ny-banner-fields" open={startsOpen}>
      <summary>{label}</summary>
      {[...new Set([...bannerLocations, ...Object.keys(banners)])].map((location) => {
        const banner = banners[location] ?? {};
        const set = (changes: Banner) =>
          change({ banners: { ...banners, [location]: { ...banner, ...changes } } });
        const name = bannerLocations.includes(location)
          ? intl.formatLabel(`Export.banner.${location}`)
          : location;
        return (
          <div key={location}>
            <span>{name}</span>
            <TextInput
              value={banner.text ?? ""}
              ariaLabel={name}
              onChange={({ target }) => set({ text: target.value })}
            />
            <SizeInput
              size={banner.size}
              ariaLabel={intl.formatMessage("Export.banner.sizeOf", { name })}
              onChange={(size) => set({ size })}
            />
            <Select
              value={banner.font ?? "sans-serif"}
              choices={fonts}
              ariaLabel={intl.formatMessage("Export.banner.fontOf", { name })}
              onChange={(font) => set({ font })}
            />
          </div>
        );
      })}
      <p className="qv-ny-form-hint">{intl.formatMessage("Export.banner.hint")}</p>
    </details>
  );
}
