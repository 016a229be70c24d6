/*
 * Lays out the small widgets in one column with fixed sample values. The switches are the
 * exception: all three share one state, so changing any of them changes the others.
 */
import { Box } from "@mui/material";
import {
  ArchiveIcon,
  BugBeetleIcon,
  CheckIcon,
  type Icon,
  LockSimpleIcon,
  TrashIcon,
} from "@phosphor-icons/react";
import { forwardRef, useState } from "react";
import {
  BorderedPanel,
  CopyableLabel,
  LabelledSwitch,
  ModelerWarningBanner,
  NameValueRow,
  ProgressWithLabel,
  Tag,
  type TagTone,
} from "../index.ts";

/**
 * Each tone is both the React key and the text of its tag, so the entries must differ. The type
 * rejects an unknown tone, but doesn't notice if one is left out.
 */
const tones: TagTone[] = ["neutral", "here", "carried", "done", "failed", "warn"];

/**
 * Adds a diagonal stroke to the lock by passing a path as its child. `currentColor` gives the
 * stroke the colour of the text around it, and passing on the ref and props lets it serve wherever
 * an `Icon` is expected, as in `iconAfter` below.
 */
const LockSlashIcon: Icon = forwardRef((props, ref) => (
  <LockSimpleIcon ref={ref} {...props}>
    <path d="M32 40 216 232" stroke="currentColor" strokeWidth={20} strokeLinecap="round" />
  </LockSimpleIcon>
));

/** The small standalone widgets. */
export function Small() {
  // The second switch shows the opposite and turns it back on writing: while this is true it is
  // off, and switching it on sets this to false.
  const [on, setOn] = useState(true);
  return (
    <Box sx={{ display: "grid", gap: 4, p: 4, bgcolor: "surface", justifyItems: "start" }}>
      <ModelerWarningBanner />
      <Box sx={{ display: "flex", gap: 4 }}>
        <LabelledSwitch value={on} setValue={setOn} labelText="Show current subscription models only" />
        <LabelledSwitch
          value={!on}
          setValue={(value) => setOn(!value)}
          labelText="Show current subscription models only"
        />
        <LabelledSwitch
          value={on}
          setValue={setOn}
          iconBefore={BugBeetleIcon}
          iconAfter={LockSlashIcon}
          tooltipText="Debug"
        />
      </Box>
      <Box sx={{ display: "flex", gap: 2 }}>
        {tones.map((tone) => (
          <Tag key={tone} tone={tone}>
            {tone}
          </Tag>
        ))}
      </Box>
      <ProgressWithLabel value={37.6} />
      <Box sx={{ width: 700 }}>
        <ProgressWithLabel value={62} caption="Inspection video.mp4" />
      </Box>
      <CopyableLabel inName="4c07d1aa-6b0e-4f5c" inString="4c07d1aa-6b0e-4f5c" />
      <Box sx={{ width: 350 }}>
        <BorderedPanel
          icon={ArchiveIcon}
          title="Claims, ten years"
          footerButtons={[
            { title: "Delete", icon: TrashIcon, color: "error" },
            { title: "Approve", icon: CheckIcon, color: "primary" },
          ]}
        >
          <NameValueRow inName="Title" inValue="Claims, ten years (enabled)" inMinWidth={92} />
          <NameValueRow inName="Mandate" inValue="Insurance supervision" inMinWidth={92} />
          <NameValueRow inName="Scope" inValue="Closed claims" inMinWidth={92} />
        </BorderedPanel>
      </Box>
    </Box>
  );
}
