import { IconButton, styled, Tooltip } from "@mui/material";
import { CircleIcon, CursorIcon, PlusIcon, RecordIcon, XIcon } from "@phosphor-icons/react";
import { useStore } from "zustand";
import { formatDateTimes } from "#base/date";
import {
  activityName,
  type Breakpoint,
  BreakpointOperators,
  type ProcessGraph,
} from "#perspectives/process/debugger/run";
import { ModeSwitch, openDialog, Tag } from "#shell/widgets";
import type { DebugSession } from "../debug-session.ts";
import { breakpointColour } from "../marks/canvas-marks.ts";
import { BreakpointDialog } from "./breakpoint-dialog.tsx";
import { Section, Tool } from "./section.tsx";

const List = styled("ul")({
  margin: "0 0 0 -7px",
  padding: 0,
  listStyle: "none",
  "& li": { display: "flex", alignItems: "center", gap: 2 },
  "& .label": { flex: 1, overflowWrap: "anywhere" },
});

/** The breakpoints, and the ways to set them. */
export function BreakpointList({ session }: { session: DebugSession }) {
  const { run, choice } = session;
  const { breakpoints, hitIndex, graph, variables } = useStore(run.store);
  const setsBreakpoints = useStore(choice, (state) => state.setsBreakpoints);
  const add = () =>
    openDialog((onClose) => (
      <BreakpointDialog
        variables={variables}
        elements={graph.flowNodes}
        onAdd={(added) => run.setBreakpoints([...breakpoints, added])}
        onClose={onClose}
      />
    ));
  return (
    <Section title="Breakpoints" tools={<Tool label="Add breakpoint" icon={PlusIcon} onClick={add} />}>
      <ModeSwitch
        value={setsBreakpoints}
        setValue={(value) => choice.setState({ setsBreakpoints: value })}
        iconLeft={CursorIcon}
        iconRight={RecordIcon}
        textLeft="Select"
        textRight="Set breakpoints"
        descLeft="A click on an element selects it."
        descRight="A click on an element sets or removes its breakpoint."
      />
      <List>
        {breakpoints.map((breakpoint, index) => {
          const { type, isDisabled } = breakpoint;
          const label = labelOf(breakpoint, graph);
          const toggle = () =>
            run.setBreakpoints(breakpoints.with(index, { ...breakpoint, isDisabled: !isDisabled }));
          return (
            // biome-ignore lint/suspicious/noArrayIndexKey: rows have no state, and breakpoints no id
            <li key={index}>
              <Tooltip title={`Turn ${isDisabled ? "on" : "off"} ${label}`}>
                <IconButton size="small" onClick={toggle}>
                  <CircleIcon
                    size={12}
                    weight={isDisabled ? "bold" : "fill"}
                    color={breakpointColour(breakpoint, index === hitIndex)}
                  />
                </IconButton>
              </Tooltip>
              <span className={type === "variable" ? "label code" : "label"}>{label}</span>
              {index === hitIndex && <Tag tone="done">Halted</Tag>}
              <Tool
                label={`Remove ${label}`}
                icon={XIcon}
                onClick={() => run.setBreakpoints(breakpoints.toSpliced(index, 1))}
              />
            </li>
          );
        })}
      </List>
    </Section>
  );
}

function labelOf(breakpoint: Breakpoint, graph: ProcessGraph): string {
  if (breakpoint.type === "activity") {
    const shape = graph.find(breakpoint.actId);
    return shape ? activityName(shape) : "Deleted element";
  }
  const { varName, operator, value, granularity } = breakpoint;
  const display = BreakpointOperators.find(({ name }) => name === operator)?.display;
  const shown = granularity ? `${formatDateTimes(value, false)} (${granularity})` : JSON.stringify(value);
  return `${varName} ${display} ${shown}`;
}
