/*
 * Shows a dialog in which a layout is edited as a draft, one section at a time. The draft is read
 * from the layout once and handed to the sections through `DraftContext`; they change it by
 * passing functions to `update`. The caller's layout stays as it is until Apply writes the draft
 * back and hands over the result.
 */
import { Box, Tab, Tabs } from "@mui/material";
import { useState } from "react";
import { JsonViewer } from "#shell/json";
import { BorderedPanel, DialogFrame } from "#shell/widgets";
import type { ViewerLayout } from "#viewer";
import { RowsEditor } from "../rows-editor.tsx";
import { DraftContext, useDraft } from "./draft-context.ts";
import { ExportSection } from "./export-section.tsx";
import { emptyPane, readLayout, toolbarSections, writeLayout } from "./layout-draft.ts";
import { SlotEditor } from "./slot-editor.tsx";

/**
 * The names serve as tab labels, as values of the chosen tab and as the order of the tabs.
 */
const sections = { Toolbar: ToolbarSection, Panes: PanesSection, Export: ExportSection, JSON: JsonSection };

const sectionTitles = { left: "Left", center: "Center", right: "Right" };

interface LayoutEditorProps {
  layout: ViewerLayout;
  onApply(layout: ViewerLayout): unknown;
  onClose(): void;
}

/** Builds a custom layout from the catalogues. */
export default function LayoutEditor({ layout, onApply, onClose }: LayoutEditorProps) {
  // The initializer runs on the first render only, so a later `layout` prop doesn't replace the
  // edits. `first` is kept to be compared by identity: any update that builds a new draft counts
  // as a change, even if it restores the old content.
  const [first] = useState(() => readLayout(layout));
  const [draft, update] = useState(first);
  const [section, setSection] = useState<keyof typeof sections>("Toolbar");
  const Section = sections[section];
  function run() {
    onClose();
    onApply(writeLayout(draft));
  }
  return (
    <DialogFrame
      open
      title="Edit layout"
      width="large"
      hasEntries={draft !== first}
      onClose={onClose}
      main={{ label: "Apply", run }}
    >
      <Tabs value={section} onChange={(_, chosen) => setSection(chosen)}>
        {Object.keys(sections).map((name) => (
          <Tab key={name} value={name} label={name} />
        ))}
      </Tabs>
      <Box
        key={section}
        role="tabpanel"
        aria-label={section}
        sx={{
          display: "grid",
          alignContent: "start",
          gap: "12px",
          height: "63vh",
          p: "12px 2px",
          overflow: "auto",
        }}
      >
        <DraftContext value={{ draft, update }}>
          <Section />
        </DraftContext>
      </Box>
    </DialogFrame>
  );
}

function ToolbarSection() {
  // A pick in a slot changes the entries first and the slot right after. The slot's update
  // therefore starts from `latest`; built from this render's `draft`, it would bring back the old
  // entries.
  const { draft, update } = useDraft();
  return toolbarSections.map((section) => (
    <BorderedPanel key={section} title={sectionTitles[section]}>
      <RowsEditor
        ordered
        label={sectionTitles[section]}
        rows={draft.toolbar[section] ?? []}
        onChange={(slots) =>
          update((latest) => ({ ...latest, toolbar: { ...latest.toolbar, [section]: slots } }))
        }
        newRow={emptyPane}
        addLabel="Add control"
      >
        {(slot, replace) => <SlotEditor kind="control" slot={slot} onChange={replace} />}
      </RowsEditor>
    </BorderedPanel>
  ));
}

function PanesSection() {
  const { draft, update } = useDraft();
  return (
    <SlotEditor
      kind="pane"
      slot={draft.root}
      onChange={(root) => update((latest) => ({ ...latest, root }))}
    />
  );
}

function JsonSection() {
  // Runs the same conversion as Apply, so entries that no slot leads to are missing here too.
  return <JsonViewer jsonValue={writeLayout(useDraft().draft)} />;
}
