import { useState } from "react";
import { useShallow } from "zustand/react/shallow";
import { isMac } from "#base/keys";
import { isSafeLink } from "#viewer/services";
import { selectActivePid } from "#viewer/store";
import { Button, Field, TextInput, useDispatch, useIntl, useSelector, useViewerStore } from "#viewer/ui";
import { type Markup, pick, type ToolProperties } from "../model/markup.ts";
import { fitText } from "../model/text-layout.ts";
import { drawing, updateToolProperties } from "../state/drawing.ts";
import { markups, updateMarkups } from "../state/markups.ts";
import { redactSearchTerm } from "../state/redaction.ts";
import {
  canGroup,
  deleteSelected,
  groupSelected,
  selectSelectedMarkups,
  showSelectionTextEditor,
  ungroupSelected,
} from "../state/selection.ts";
import { formatMeasurement } from "../tools/measurement.ts";
import { toolOf } from "../tools/registry.ts";
import { Comments } from "./comments.tsx";
import { Byline, kindOf } from "./labels.tsx";
import { Section } from "./pane-parts.tsx";
import { PropertyFields } from "./property-fields.tsx";

/** The properties of the selected markups, else those of the active tool. */
export function Inspector() {
  const selected = useSelector(useShallow(selectSelectedMarkups));
  const [first] = selected;
  return first ? <SelectionProperties first={first} selected={selected} /> : <ActiveToolProperties />;
}

function ActiveToolProperties() {
  const [intl, dispatch] = [useIntl(), useDispatch()];
  const tool = useSelector((state) => drawing.select(state).toolData?.tool);
  const values = useSelector((state) => drawing.select(state).toolProperties);
  if (!tool) return null;
  const { maximumPoints, isScreenSized } = toolOf(tool);
  const isPlaced = isScreenSized || ["stamp", "raster", "changemark", "text"].includes(tool);
  const hint =
    tool === "selection" || tool === "peekRectangle"
      ? tool
      : isPlaced
        ? "click"
        : maximumPoints === 3
          ? "arc"
          : (maximumPoints ?? 0) > 3
            ? "path"
            : "drag";
  const redacts = tool === "redaction" || tool === "redactionArea";
  return (
    <>
      <Section title={intl.formatMessage(`tool.${tool}`)}>
        <p className="qv-ny-markup-hint">{withModKey(intl.formatMessage(`hint.${hint}`))}</p>
        <PropertyFields
          type={redacts ? "redaction" : tool}
          values={values}
          onChange={(toolProperties) => dispatch(updateToolProperties({ toolProperties }))}
        />
      </Section>
      {redacts && <RedactionSearch />}
    </>
  );
}

function RedactionSearch() {
  const store = useViewerStore();
  const pid = useSelector(selectActivePid);
  const [term, setTerm] = useState("");
  const [isSearching, setSearching] = useState(false);
  const canSearch = pid !== undefined && term.trim() !== "" && !isSearching;
  async function redact() {
    if (!canSearch) return;
    setSearching(true);
    await redactSearchTerm(store, term.trim(), pid);
    setSearching(false);
  }
  return (
    <Section title={store.intl.formatMessage("redaction.bySearch")}>
      <TextInput
        ariaLabel={store.intl.formatMessage("redaction.term")}
        placeholder={store.intl.formatMessage("redaction.term")}
        value={term}
        onChange={({ target }) => setTerm(target.value)}
        onKeyDown={({ key }) => key === "Enter" && redact()}
      />
      <Button primary={false} disabled={!canSearch} onClick={redact}>
        {store.intl.formatMessage(isSearching ? "redaction.searching" : "redaction.redactAll")}
      </Button>
      <p className="qv-ny-markup-hint">{store.intl.formatMessage("hint.redactionSearch")}</p>
    </Section>
  );
}

function SelectionProperties({ first, selected }: { first: Markup; selected: Markup[] }) {
  const [intl, dispatch] = [useIntl(), useDispatch()];
  const definition = useSelector((state) => markups.select(state).byId[first.takeoff ?? ""]);
  const toolProperties = useSelector((state) => drawing.select(state).toolProperties);
  const isSingle = selected.length === 1;

  /** Each markup takes those of the changes that its tool picks. */
  function change(changes: ToolProperties) {
    const changed = selected.flatMap((markup) => {
      const own = pick(changes, toolOf(markup.type).pickProperties);
      if (Object.keys(own).length === 0) return [];
      return markup.type === "text" ? fitText({ ...markup, ...own }) : { ...markup, ...own };
    });
    dispatch(updateMarkups(changed));
  }
  const textField = (name: "title" | "hyperlink") => (
    <Field label={intl.formatMessage(`property.${name}`)}>
      <TextInput
        value={first[name] ?? ""}
        onChange={({ target }) => dispatch(updateMarkups([{ ...first, [name]: target.value }]))}
      />
    </Field>
  );
  const commands = [
    {
      id: "editText",
      applies: isSingle && first.type === "text",
      action: () => showSelectionTextEditor({ textMarkupId: first.id }),
    },
    { id: "group", applies: canGroup(selected), action: () => groupSelected({ toolProperties }) },
    { id: "ungroup", applies: isSingle && first.markups, action: ungroupSelected },
    {
      id: "closePeeks",
      applies: isSingle && first.peeks?.length,
      action: () => updateMarkups([{ ...first, peeks: [] }]),
    },
    { id: "delete", applies: true, action: deleteSelected },
  ] as const;
  const title = isSingle
    ? kindOf(intl, first)
    : intl.formatMessage("markups.selected", { count: selected.length });
  return (
    <>
      <Section title={title}>
        {isSingle && <Byline markup={first} />}
        {isSingle && definition && <b>{formatMeasurement(definition, [first])}</b>}
        <PropertyFields type={first.type} values={first} onChange={change} />
        {isSingle && (
          <div className="qv-ny-markup-fields">
            {textField("title")}
            {textField("hyperlink")}
          </div>
        )}
        {isSingle && first.hyperlink && (
          <p className="qv-ny-markup-hint">
            {withModKey(intl.formatMessage(isSafeLink(first.hyperlink) ? "hint.link" : "hint.badLink"))}
          </p>
        )}
        <div className="qv-ny-markup-row qv-ny-markup-actions">
          {commands
            .filter(({ applies }) => applies)
            .map(({ id, action }) => (
              <Button key={id} primary={false} onClick={() => dispatch(action())}>
                {intl.formatMessage(`markups.${id}`)}
              </Button>
            ))}
        </div>
      </Section>
      {isSingle && !first.draftStampId && <Comments key={first.id} markup={first} />}
    </>
  );
}

/** Translations name the key as it is called on other keyboards than a Mac's. */
const withModKey = (text: string): string => (isMac() ? text.replace(/Ctrl|Strg/, "⌘") : text);
