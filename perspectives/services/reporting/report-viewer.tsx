import { Box, Button } from "@mui/material";
import { PlayIcon } from "@phosphor-icons/react";
import { useRef, useState } from "react";
import { failure, success } from "#base/result";
import {
  CheckInput,
  FieldGrid,
  LoadedChoice,
  LoadStatus,
  OpenedBar,
  ScrollArea,
  StackedField,
  useLoad,
} from "#shell/widgets";
import { areas, showReport } from "./engine.ts";
import type { ParameterValues } from "./pellwin.ts";
import {
  hasPicklists,
  loadPicklist,
  picklistPath,
  type ReportingItem,
  type ReportParameter,
} from "./requests.ts";
import { CatalogViewer, type OpenedProps, ViewerFrame } from "./viewer-frame.tsx";

/** What was chosen for the report that is shown, which stays like it while other screens are open. */
const chosenValues = new WeakMap<ReportingItem, ParameterValues>();

export default function ReportViewer() {
  return <CatalogViewer catalog="reports" Opened={OpenedReport} />;
}

/** Parameters are chosen from picklists where the report's are known, else in the engine's own form. */
function OpenedReport({ item, onClose }: OpenedProps) {
  const [values, setValues] = useState<ParameterValues>(() => chosenValues.get(item) ?? {});
  const [flags, setFlags] = useState({ hasToolbar: true, isInteractive: true });
  const [runs, setRuns] = useState(0);
  const [isOutdated, setIsOutdated] = useState(false);
  const parameters = hasPicklists() ? item.parameters : [];
  const form = useRef<"none" | "build" | "keep">(parameters.length > 0 ? "none" : "build");
  const load = useLoad(
    item.path,
    async (signal) => {
      const shown = await showReport({ name: item.path, values, form: form.current, ...flags }, signal);
      if (shown.ok && form.current === "build") form.current = "keep";
      return shown;
    },
    flags,
  );
  const run = () => {
    setRuns(runs + 1);
    setIsOutdated(false);
    void load.reload();
  };
  return (
    <ViewerFrame>
      <OpenedBar listName="Reports" name={item.name} onClose={onClose}>
        <CheckInput
          label="Toolbar"
          value={flags.hasToolbar}
          onChange={(hasToolbar) => setFlags({ ...flags, hasToolbar })}
        />
        <CheckInput
          label="Interactive"
          value={flags.isInteractive}
          onChange={(isInteractive) => setFlags({ ...flags, isInteractive })}
        />
        <Button variant="contained" color="primary" startIcon={<PlayIcon size={16} />} onClick={run}>
          Run report
        </Button>
      </OpenedBar>
      <ScrollArea className="content">
        <Box sx={{ maxWidth: 900, mb: 3 }}>
          <FieldGrid columns={3}>
            {parameters.map((parameter, index) => (
              <Picklist
                key={parameter.name}
                name={parameter.name}
                index={index}
                path={picklistPath(item.id, parameter, values)}
                value={values[parameter.name] ?? ""}
                onChange={(value) => {
                  const changed = withValue(parameters, values, parameter.name, value);
                  chosenValues.set(item, changed);
                  setValues(changed);
                  setIsOutdated(true);
                }}
              />
            ))}
          </FieldGrid>
          <div id={areas.parameters} onInput={() => setIsOutdated(true)} />
        </Box>
        <LoadStatus load={load} name="report" skeleton />
        {/* Each run has its own element: under new parameters, neither the old figures show nor those that come late. */}
        <div key={runs} id={areas.report} hidden={isOutdated} />
        {isOutdated && (
          <p className="hint">The parameters have changed. Run the report to see its figures.</p>
        )}
      </ScrollArea>
    </ViewerFrame>
  );
}

/** The values once a parameter has another one; "" stands for all. Those that depend on it have other choices then. */
function withValue(
  parameters: readonly ReportParameter[],
  present: ParameterValues,
  name: string,
  value: string,
): ParameterValues {
  const { [name]: _, ...others } = present;
  const left = parameters
    .filter((parameter) => parameter.cascadingParentName === name && parameter.name in others)
    .reduce((values, dependent) => withValue(parameters, values, dependent.name, ""), others);
  return value ? { ...left, [name]: value } : left;
}

interface PicklistProps {
  name: string;
  index: number;
  /** Changes with the value of the parameter's parent. */
  path: string;
  value: string;
  onChange(value: string): void;
}

function Picklist({ name, index, path, ...choice }: PicklistProps) {
  const load = useLoad(path, async (signal) => {
    const names = await loadPicklist(path, signal);
    return names.ok
      ? success(names.data.map((val) => ({ val, label: val })))
      : failure(`GetPicklist for parameter index ${index} call failed, please check logs.`);
  });
  return (
    <StackedField label={name}>
      {(field) => <LoadedChoice {...field} {...choice} load={load} placeholder="All" />}
    </StackedField>
  );
}
