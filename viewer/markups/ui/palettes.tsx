/*
 * Turns tool palettes, from a layout or from built-in defaults, into sections of buttons, and adds
 * the button that saves markups. Layout entries are untyped, so each passes through readers that
 * drop unusable tools and ill-typed properties before a button sees them. A button keeps no state
 * of its own: it compares its tool and properties with the active ones in the store, and a click
 * dispatches the change that makes it active or not.
 */
import { FloppyDiskIcon } from "@phosphor-icons/react";
import { isSameJson, readList, readRecord, readText } from "#base/json";
import { modKey } from "#base/keys";
import { selectLayoutEntry, selectPageList, setPointerMode, type ToolPalette } from "#viewer/store";
import { ActionButton, useDispatch, useIntl, useSelector } from "#viewer/ui";
import type { ToolProperties } from "../model/markup.ts";
import { activateTool, drawing, type ToolData } from "../state/drawing.ts";
import { markups, selectUnsavedMarkups, selectWithCommentDraft } from "../state/markups.ts";
import { saveMarkups } from "../state/saving.ts";
import { isToolName, toolOf } from "../tools/registry.ts";
import { toolIcons } from "./labels.tsx";
import { Section } from "./pane-parts.tsx";

/**
 * palette("draw", "line arc") gives the title "toolPalette.draw" and the tools line and arc. Names
 * are parted by exactly one space.
 */
export const palette = (title: string, names: string): ToolPalette => ({
  title: `toolPalette.${title}`,
  tools: names.split(" ").map((tool) => ({ tool })),
});

/** A layout's entry that is a list, if there is one. */
export function useLayoutList(layoutKey?: string): unknown[] | undefined {
  const entry = useSelector((state) => selectLayoutEntry(state, layoutKey));
  // An empty list is still a list, so it replaces a caller's fallback instead of calling it up.
  return Array.isArray(entry) ? entry : undefined;
}

/** The palettes of a pane's layout entry, else `fallback`. Tools that don't exist are left out. */
export function Palettes({ layoutKey, fallback = [] }: { layoutKey?: string; fallback?: ToolPalette[] }) {
  const intl = useIntl();
  return (useLayoutList(layoutKey) ?? fallback).map(readRecord).map(({ title, tools }, position) => {
    // readTool gives one tool or none, and flatMap closes the gaps. A palette left without tools
    // draws no section.
    const offered = readList(tools).flatMap(readTool);
    return (
      offered.length > 0 && (
        // biome-ignore lint/suspicious/noArrayIndexKey: a palette is known by its position
        <Section key={position} title={intl.formatLabel(readText(title))}>
          <div className="qv-ny-markup-row">
            {offered.map((toolData) => (
              <ToolButton key={JSON.stringify(toolData)} {...toolData} />
            ))}
          </div>
        </Section>
      )
    );
  });
}

/** Keeps the properties that the tool has, if their values are of the right type. */
function readTool(entry: unknown): ToolData[] {
  const tool = readText(readRecord(entry).tool);
  // Besides the selection tool, only tools that can start a drawing are let through, and "raster"
  // is barred by name.
  if (tool !== "selection" && (!isToolName(tool) || !toolOf(tool).start || tool === "raster")) return [];
  // The tool's defaults serve as samples of the right types. Title and tags are accepted for each
  // tool, even where its defaults lack them.
  const examples: Record<string, unknown> = { title: "", tags: [], ...toolOf(tool).getDefaults?.() };
  // Arrays need their own check, as typeof calls them "object" too. Where the default is a number,
  // 3 is kept and "3" is dropped; a name without a sample is dropped unless its value is
  // undefined.
  const fits = (value: unknown, example: unknown) =>
    typeof value === typeof example && Array.isArray(value) === Array.isArray(example);
  // exportMetadata has no sample to compare with, so it passes with whatever value it has.
  const props = Object.entries(readRecord(readRecord(entry).props)).filter(
    ([name, value]) => name === "exportMetadata" || fits(value, examples[name]),
  );
  return [
    {
      tool,
      props: props.length > 0 ? (Object.fromEntries(props) as ToolProperties) : undefined,
    },
  ];
}

/** A second click gives the pointer back to the page. */
export function ToolButton({ tool, props }: ToolData) {
  const [intl, dispatch] = [useIntl(), useDispatch()];
  const hasPages = useSelector((state) => selectPageList(state).length > 0);
  // Properties count as well as the tool, so of two line buttons with different colours only the
  // chosen one lights up.
  const isActive = useSelector((state) => {
    const active = drawing.select(state).toolData;
    return active?.tool === tool && isSameJson(active.props, props);
  });
  const Glyph = toolIcons[tool];
  return (
    <ActionButton
      icon={<Glyph color={props?.strokeColor ?? props?.foregroundColor} />}
      tooltip={props?.title || intl.formatMessage(`tool.${tool}`)}
      emphasis={isActive}
      disabled={!hasPages}
      onClick={() =>
        dispatch(isActive ? setPointerMode({ mode: "select" }) : activateTool({ toolData: { tool, props } }))
      }
    />
  );
}

/**
 * Unsaved markups and comment drafts are added up: two and one show as 3. At zero the badge goes
 * and the button is disabled.
 */
export function SaveButton() {
  const [intl, dispatch] = [useIntl(), useDispatch()];
  const count = useSelector(
    (state) => selectUnsavedMarkups(state).length + selectWithCommentDraft(state).length,
  );
  // Disables the button while a save runs, so a click can't start a second one.
  const isSaving = useSelector((state) => markups.select(state).isSaving);
  return (
    <ActionButton
      icon={
        <>
          <FloppyDiskIcon />
          {count > 0 && <mark className="qv-ny-markup-count">{count}</mark>}
        </>
      }
      tooltip={intl.formatMessage("markups.save")}
      shortcut={`${modKey()} + S`}
      disabled={count === 0 || isSaving}
      onClick={() => dispatch(saveMarkups())}
    />
  );
}
