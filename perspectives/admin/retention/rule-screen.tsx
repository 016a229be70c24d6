/*
 * Policies and holds share this screen: a list, a details panel, and the actions to add, edit and
 * delete. What differs between them comes in from the caller as `kind`, the `Form` dialog,
 * `initial` and `details`. `createRuleList` builds the list outside the component, so that a deep
 * link can select a row and open its dialog, and `RuleScreen` then shows that list. After a
 * creation, `showCreated` loads the rows again to find the page on which the new rule landed.
 */
import type { Icon } from "@phosphor-icons/react";
import type { ComponentType, ReactNode } from "react";
import { formatDateTimes } from "#base/date";
import { useContentChange } from "#content/objects";
import { JsonViewer } from "#shell/json";
import { followingLink } from "#shell/perspective";
import {
  addAction,
  createList,
  DeletionDialog,
  deleteAction,
  editAction,
  type HeadCell,
  type List,
  ListScreen,
  NameValueRows,
  openDialog,
  Tag,
} from "#shell/widgets";
import { deleteRule, loadRules, type Rule, type RuleKind, readRule } from "./rules.ts";

export interface RuleDialogProps {
  rule: Rule;
  /** Called with the title of a new one. */
  onCreated?(title: string): void;
  onClose(): void;
}

type Dialog = ComponentType<RuleDialogProps>;

/**
 * Being disabled outranks a suspension, so a disabled rule with a `suspendDate` shows "Disabled".
 * The suspension counts as soon as a date is set, whatever the date is.
 */
function Status({ rule }: { rule: Rule }) {
  if (!rule.enabled) return <Tag>Disabled</Tag>;
  return rule.suspendDate ? <Tag tone="warn">Suspended</Tag> : <Tag tone="done">Enabled</Tag>;
}

const headCells: HeadCell<Rule>[] = [
  { id: "title", label: "Title", sorting: true, filter: true },
  { id: "description", label: "Description", sorting: true, filter: true },
  { id: "mandate", label: "Mandate", secondary: true, sorting: true, filter: true },
  {
    id: "enabled",
    label: "Enabled",
    boolean: true,
    filter: true,
    renderItem: (rule) => <Status rule={rule} />,
  },
];

/** The list of policies or holds. A link with `action` opens the linked one for editing. */
export function createRuleList(kind: RuleKind, action: "retention" | "hold", Form: Dialog): List<Rule> {
  // `list` is declared further down, so this must not run before `createList` has returned.
  const open = (rule: Rule) => {
    list.select(rule);
    openDialog((onClose) => <Form rule={rule} onClose={onClose} />);
  };
  const list = createList<Rule>({
    load: followingLink(action, (query) => loadRules(kind, headCells, query), open),
  });
  return list;
}

/** Rows among which a new one is looked for. */
const lookupCount = 1000;

/** Selects a new rule on its page. The service may put it anywhere, mostly at the end. */
async function showCreated(kind: RuleKind, list: List<Rule>, title: string): Promise<void> {
  // The list's own filters and sorting are kept, so that an index in this answer is also the
  // position in the visible list. The signal belongs to a controller that nobody keeps, so this
  // request is never aborted.
  const query = { ...list.state(), page: 0, rowsPerPage: lookupCount, signal: new AbortController().signal };
  const all = await loadRules(kind, headCells, query);
  // Titles needn't be unique, and the last match is taken. Without a match the index is -1,
  // `rows[-1]` is undefined, and the list stays as it is; the same goes for a failed load and for
  // a rule that the list's filters hide.
  const index = all.ok ? all.data.rows.findLastIndex((rule) => rule.title === title) : -1;
  const created = all.ok ? all.data.rows[index] : undefined;
  if (!created) return;
  list.select(created);
  // Pages count from 0: with 25 rows per page, index 57 gives page 2, which is the third one.
  list.change({ page: Math.floor(index / list.state().rowsPerPage) });
}

interface RuleScreenProps {
  kind: RuleKind;
  icon: Icon;
  list: List<Rule>;
  Form: Dialog;
  /** What a new one starts with, by the service's names. */
  initial?: object;
  /** The details that only this kind has. */
  details?(rule: Rule): ReactNode;
}

/**
 * An empty time stays "" and never reaches the formatter.
 */
const timeText = (time: string): string => time && formatDateTimes(time, false);

/** The policies or the holds, with the details of the selected one. */
export function RuleScreen({ kind, icon, list, Form, initial, details }: RuleScreenProps) {
  // `createRule` and a stale save announce themselves through `contentChanged` and not to this
  // list, so the dialogs here don't reload it themselves.
  useContentChange(list.reload);
  const { one } = kind.names;
  // An enabled rule can still carry a `disabledDate`, which is left blank here because it has no
  // effect on the status shown above it.
  const information = (rule: Rule) => (
    <>
      <NameValueRows
        rows={[
          ["Status", <Status key="status" rule={rule} />],
          ["Description", rule.description],
          ["Mandate", rule.mandate],
          ["Scope", rule.scopeNotes],
          ["Disabled from", rule.enabled ? "" : timeText(rule.disabledDate)],
          ["Suspended on", timeText(rule.suspendDate)],
          ["Reason", rule.suspendComment],
          ["ID", rule.id],
        ]}
      />
      {details?.(rule)}
    </>
  );
  // The add action builds its rule with `readRule` from `initial`. As long as `initial` has no
  // member under the kind's `idKey`, the rule's `id` is "", which is how the form knows that it
  // creates one.
  return (
    <ListScreen<Rule, undefined>
      list={list}
      headCells={headCells}
      names={kind.names}
      icon={icon}
      emptyHint={`Add a ${one}, then put objects under it in the library.`}
      actions={[
        addAction((onClose) => (
          <Form
            rule={readRule(kind, initial)}
            onCreated={(title) => showCreated(kind, list, title)}
            onClose={onClose}
          />
        )),
        editAction((rule, onClose) => <Form rule={rule} onClose={onClose} />),
        deleteAction((rule, onClose) => (
          <DeletionDialog
            title={`Delete ${rule.title}`}
            onDelete={(dialog) => dialog.closeIf(deleteRule(kind, rule))}
            onClose={onClose}
          >
            <p>
              Are you sure you want to delete the {one}: {rule.title}?
            </p>
            <p>Its objects stay, but it no longer protects them from deletion.</p>
          </DeletionDialog>
        )),
      ]}
      details={(rule) => ({
        icon,
        title: rule.title,
        tabs: [
          { label: "Information", content: information(rule) },
          { label: "Definition", content: <JsonViewer jsonValue={rule.json} /> },
        ],
      })}
    />
  );
}
