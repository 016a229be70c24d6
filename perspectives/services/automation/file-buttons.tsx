import { Button, Menu, MenuItem } from "@mui/material";
import { ArrowSquareOutIcon, FloppyDiskIcon, LinkIcon } from "@phosphor-icons/react";
import { useState } from "react";
import { useStore } from "zustand";
import { createTurns } from "#base/load";
import { LinkDialog, OpenSavedDialog, SaveDialog } from "#content/saved-files";
import { notify } from "#shell/context";
import { confirmLeave } from "#shell/widgets";
import { loadAutomationFile, savedAutomations } from "./automation-file.ts";
import type { AutomationSession } from "./session.ts";

const links = [
  { action: "automationload", label: "Link that opens it" },
  { action: "automationrun", label: "Link that runs it" },
] as const;

type DialogName = "open" | "save" | "saveAs" | (typeof links)[number]["action"];

/** Opens and saves automations, and shows the links to a saved one. */
export function FileButtons({ session }: { session: AutomationSession }) {
  const { file, steps, isRunning } = useStore(session.runner.store);
  const [dialog, setDialog] = useState<DialogName | null>(null);
  const [linkAnchor, setLinkAnchor] = useState<HTMLElement | null>(null);
  const close = () => setDialog(null);
  const isEmpty = steps.length === 0;
  const link = links.find(({ action }) => action === dialog);

  const [startOpening] = useState(createTurns);
  const open = async (id: string, signal: AbortSignal) => {
    const isLast = startOpening();
    const loaded = await loadAutomationFile(id);
    if (!isLast() || signal.aborted) return false;
    if (loaded.ok) confirmLeave(() => session.open(loaded.data));
    else notify("error", `The automation can't be opened.|${loaded.reason}`);
    return loaded.ok;
  };

  return (
    <>
      <Button
        startIcon={<ArrowSquareOutIcon size={16} />}
        disabled={isRunning}
        onClick={() => setDialog("open")}
      >
        Open
      </Button>
      <Button startIcon={<FloppyDiskIcon size={16} />} disabled={isEmpty} onClick={() => setDialog("save")}>
        Save
      </Button>
      {file && (
        <>
          <Button disabled={isEmpty} onClick={() => setDialog("saveAs")}>
            Save as
          </Button>
          <Button
            startIcon={<LinkIcon size={16} />}
            aria-haspopup="menu"
            onClick={({ currentTarget }) => setLinkAnchor(currentTarget)}
          >
            Show link
          </Button>
        </>
      )}
      <Menu
        open={linkAnchor !== null}
        anchorEl={linkAnchor}
        onClose={() => setLinkAnchor(null)}
        onClick={() => setLinkAnchor(null)}
      >
        {links.map(({ action, label }) => (
          <MenuItem key={action} onClick={() => setDialog(action)}>
            {label}
          </MenuItem>
        ))}
      </Menu>
      {dialog === "open" && (
        <OpenSavedDialog
          kind={savedAutomations}
          onOpen={open}
          current={file}
          onCurrentChange={(changed) => session.runner.store.setState({ file: changed })}
          onClose={close}
        />
      )}
      {(dialog === "save" || dialog === "saveAs") && (
        <SaveDialog
          kind={savedAutomations}
          target={dialog === "save" ? file : null}
          onSave={(name, target, signal) => session.save(name, target, signal)}
          onClose={close}
        />
      )}
      {file && link && (
        <LinkDialog
          title={`Link to ${file.name}`}
          query={{ action: link.action, id: file.id }}
          onClose={close}
        />
      )}
    </>
  );
}
