/*
 * Shows a case as a workspace in a dialog and lets the user go on into one of its folders.
 * `WorkspaceDialog` loads the data through `readWorkspace` and fills the upper rows from the
 * object at hand, so they appear before the answer does. Once the data is there, `Contents` adds
 * the folders and roles, and its buttons share the `open` callback with the dialog's main button.
 */
import { Button, styled, Typography } from "@mui/material";
import { formatDateTimes } from "#base/date";
import { type ContentObject, ObjectIcon, principalName } from "#content/objects";
import { DialogFrame, LoadStatus, NameValueRows, useLoad } from "#shell/widgets";
import { openFolder } from "../browser/open-folder.ts";
import { readWorkspace, type Workspace } from "./workspace.ts";

const Columns = styled("div")(({ theme }) => ({
  display: "grid",
  gridTemplateColumns: "1fr 1fr",
  gap: "16px 24px",
  "& h3": { ...theme.typography.h3, margin: "0 0 6px" },
  "& ul": { margin: 0, padding: 0, listStyle: "none" },
  "& li .MuiButton-root": { gap: 8, padding: "0 8px", marginLeft: -8, fontWeight: 400 },
}));

/**
 * Returns two sections without a wrapper, so that each becomes a cell of the grid in `Columns`.
 */
function Contents({ workspace, onOpen }: { workspace: Workspace; onOpen(folder: ContentObject): void }) {
  // `root` may be null, and then the list has only what `folders` holds. Otherwise the root comes
  // first, and the 16px indent shows the others as lying inside it.
  const { root, folders, roles } = workspace;
  return (
    <>
      <section>
        <h3>Folders</h3>
        <ul>
          {[...(root ? [root] : []), ...folders].map((folder) => (
            <li key={folder.id} style={{ paddingLeft: folder === root ? 0 : 16 }}>
              <Button variant="text" onClick={() => onOpen(folder)}>
                <ObjectIcon object={folder} />
                {folder.name}
              </Button>
            </li>
          ))}
        </ul>
      </section>
      <section>
        <h3>Roles</h3>
        <NameValueRows
          rows={roles.map(({ name, members }) => [name, members.length > 0 ? members.join(", ") : "nobody"])}
        />
        {roles.length === 0 && <Typography sx={{ color: "soft" }}>The workspace has no roles.</Typography>}
      </section>
    </>
  );
}

/** What a workspace is made of: its template, its folders, and who works in it. */
export default function WorkspaceDialog({ object, onClose }: { object: ContentObject; onClose(): void }) {
  // The load is keyed by the object's id, and its signal goes on to the requests of
  // `readWorkspace`.
  const load = useLoad(object.id, (signal) => readWorkspace(object, signal));
  // Undefined as long as there is no data, hence the optional chaining below. Until then, and also
  // where the workspace has no root, "Open" enters the case itself.
  const workspace = load.data;
  // Closes the dialog before the browser moves to the folder. The promise is dropped on purpose
  // with `void`, as nothing here waits for the folder.
  const open = (folder: ContentObject) => {
    onClose();
    void openFolder.run(folder);
  };
  return (
    <DialogFrame
      open
      title={`Workspace ${object.name}`}
      closeLabel="Close"
      onClose={onClose}
      main={{ label: "Open", run: () => open(workspace?.root ?? object) }}
    >
      <Columns>
        <section>
          <NameValueRows
            rows={[
              ["Type", object.type],
              ["Template", <code key="template">{workspace?.template}</code>],
              ["Strictness", workspace?.strictness],
            ]}
          />
        </section>
        <section>
          <NameValueRows
            rows={[
              ["Created", formatDateTimes(object.create_time, false)],
              ["Owner", principalName(object.owner)],
            ]}
          />
        </section>
        <LoadStatus load={load} name="workspace" skeleton />
        {workspace && <Contents workspace={workspace} onOpen={open} />}
      </Columns>
    </DialogFrame>
  );
}
