import { InfoIcon, SignatureIcon } from "@phosphor-icons/react";
import { useState } from "react";
import {
  deleteDocument,
  loadDocuments,
  renderDocumentCell,
  type SignatureDocument,
  statusLabels,
  whoLabels,
} from "#perspectives/services/clients/signature";
import { JsonViewer } from "#shell/json";
import { followingLink } from "#shell/perspective";
import {
  CheckInput,
  createList,
  DeletionDialog,
  deleteAction,
  type Ending,
  type HeadCell,
  type List,
  ListScreen,
  type RunningDialog,
} from "#shell/widgets";
import { StatusTag } from "./document-state.tsx";
import { SignatureRequestPanel } from "./signature-request-panel.tsx";

const list: List<SignatureDocument> = createList<SignatureDocument>({
  load: followingLink("signdoc", loadDocuments, (row) => list.select(row)),
});

const textCell = (id: string, label: string): HeadCell<SignatureDocument> => ({
  id,
  label,
  renderItem: (row) => <span style={{ whiteSpace: "pre" }}>{renderDocumentCell(row, id)}</span>,
});

const textFilter = { filter: true, filterOperators: ["like", "eq"] };

const choiceFilter = (labels: Map<string, string>) => ({
  filter: true,
  filterOperators: ["eq"],
  filterValues: [...labels].map(([val, label]) => ({ val, label })),
});

const headCells: HeadCell<SignatureDocument>[] = [
  { id: "name", label: "Name", ...textFilter },
  {
    id: "status",
    label: "Status",
    ...choiceFilter(statusLabels),
    renderItem: ({ status }) => <StatusTag status={status} />,
  },
  { ...textCell("signer_emails", "Signers"), ...textFilter },
  { ...textCell("who", "Who signs"), ...choiceFilter(whoLabels), secondary: true },
  { id: "created", label: "Uploaded", date: true, secondary: true },
  {
    ...textCell("uuid", "UUID"),
    code: true,
    secondary: true,
    maxWidth: 112,
    filter: true,
    filterOperators: ["eq"],
  },
];

export default function SignatureDocumentList() {
  return (
    <ListScreen<SignatureDocument, undefined>
      list={list}
      headCells={headCells}
      names={{ one: "document", many: "documents" }}
      icon={SignatureIcon}
      emptyHint="Upload one under Sign, or choose Signature for a file of the library."
      actions={[
        { id: "viewInfo", label: "Details", icon: InfoIcon, place: "row", opens: true, run: list.select },
        deleteAction((document, onClose) => (
          <SignatureDocumentDeleteDialog document={document} onClose={onClose} />
        )),
      ]}
      details={({ id, name, status, json }) => ({
        icon: SignatureIcon,
        title: name,
        tabs: [
          {
            label: "Signature",
            bare: true,
            keepMounted: true,
            content: (
              <SignatureRequestPanel key={id} documentId={id} knownStatus={status} onChange={list.reload} />
            ),
          },
          { label: "JSON", content: <JsonViewer jsonValue={json} /> },
        ],
      })}
    />
  );
}

function SignatureDocumentDeleteDialog({
  document,
  onClose,
}: {
  document: SignatureDocument;
  onClose(): void;
}) {
  const [force, setForce] = useState(false);
  async function onDelete(dialog: RunningDialog): Promise<Ending> {
    const isDone = await deleteDocument(document.id, force);
    if (isDone) void list.reload();
    return dialog.closeIf(isDone);
  }
  return (
    <DeletionDialog title="Delete document" onDelete={onDelete} onClose={onClose}>
      <p>Are you sure you want to permanently delete the document {document.name}?</p>
      <CheckInput label="Force delete" value={force} onChange={setForce} />
    </DeletionDialog>
  );
}
