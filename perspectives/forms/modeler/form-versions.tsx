import { Box, Typography } from "@mui/material";
import { ArrowSquareOutIcon, CheckIcon, TextboxIcon } from "@phosphor-icons/react";
import { readList, readRecord, readText } from "#base/json";
import { failure, type Result, success } from "#base/result";
import type { FormDefinition } from "#forms/definition";
import { expectJson, request, serviceRequest } from "#shell/net";
import { type HeadCell, type ListPage, ListTable, type RowAction, useList } from "#shell/widgets";
import { StatusTag } from "../status-tag.tsx";

type Version = ReturnType<typeof readVersion>;

interface FormVersionsProps {
  form: FormDefinition;
  onLoad(versionId: string): Promise<void>;
}

/** The saved versions of a form. The one that its draft comes from is marked. */
export function FormVersions({ form, onLoad }: FormVersionsProps) {
  const list = useList<Version>({ rowKey: "versionId", load: ({ signal }) => readVersions(form.id, signal) });
  const isCurrent = ({ versionId }: Version) => versionId === form.versionId;
  const headCells: HeadCell<Version>[] = [
    { id: "versionId", label: "Version ID", code: true },
    {
      id: "cur",
      label: "cur",
      renderItem: (row) => isCurrent(row) && <CheckIcon size={16} alt="Current version" />,
    },
    { id: "versionLabels", label: "Version labels" },
    { id: "status", label: "Status", renderItem: ({ status }) => <StatusTag status={status} /> },
    { id: "updatedBy", label: "Updated by", secondary: true },
    { id: "updateTime", label: "Updated", date: true },
  ];
  const navigateTo: RowAction<Version> = {
    id: "navigateTo",
    label: "Load form version",
    icon: ArrowSquareOutIcon,
    place: "row",
    opens: true,
    show: (row) => !isCurrent(row),
    run: ({ versionId }) => onLoad(versionId),
  };
  return (
    <Box sx={{ display: "flex", flexDirection: "column", flex: 1, minWidth: 0 }}>
      <Typography sx={{ px: 4, py: 2, color: "soft" }}>
        To restore an older version, load and export it, then import the file.
      </Typography>
      <Box sx={{ display: "flex", flex: 1, minHeight: 0 }}>
        <ListTable
          plain
          list={list}
          headCells={headCells}
          actions={[navigateTo]}
          icon={TextboxIcon}
          names={{ one: "version", many: "versions" }}
        />
      </Box>
    </Box>
  );
}

async function readVersions(id: string | undefined, signal: AbortSignal): Promise<Result<ListPage<Version>>> {
  if (!id) return success({ rows: [] });
  const path = `/ui/v2/definitions/${encodeURIComponent(id)}/versions?offset=0&size=1000`;
  const answer = await request(serviceRequest("get", path, { signal }), expectJson(readRecord), {
    quiet: true,
  });
  if (!answer.ok) return answer;
  const { versions } = answer.data;
  return Array.isArray(versions) ? success({ rows: versions.map(readVersion) }) : failure("Form not found!");
}

function readVersion(value: unknown) {
  const { versionId, versionLabels, status, systemVersionLabels, updatedBy, updateTime } = readRecord(value);
  return {
    versionId: readText(versionId),
    versionLabels: readList(versionLabels).join(", "),
    status: readText(status ?? readList(systemVersionLabels)[1]),
    updatedBy: readText(updatedBy),
    updateTime: readText(updateTime),
  };
}
