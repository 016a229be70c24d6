import { Button, styled } from "@mui/material";
import {
  ArrowClockwiseIcon,
  CaretLineLeftIcon,
  FunnelSimpleIcon,
  type Icon,
  WarningCircleIcon,
  XIcon,
} from "@phosphor-icons/react";
import type { RefObject } from "react";
import { tokens } from "#shell/theme";
import type { List } from "./list-store.ts";

const Middle = styled("div")(({ theme }) => ({
  position: "absolute",
  inset: `${tokens.height.listHead}px 0 0`,
  display: "flex",
  flexDirection: "column",
  alignItems: "center",
  justifyContent: "center",
  padding: 16,
  textAlign: "center",
  color: theme.vars.palette.soft,
  "& h2": { ...theme.typography.h2, color: theme.vars.palette.ink, margin: "8px 0 2px" },
  "& p": { margin: 0, overflowWrap: "anywhere" },
  "& .MuiButton-root": { marginTop: 12 },
  "&[role=alert] > svg": { color: theme.vars.palette.failed },
}));

interface Message {
  icon: Icon;
  title: string;
  text?: string;
  failed?: boolean;
  action?: { label: string; icon: Icon; run(): unknown };
}

const counts = ["No", "One", "Two", "Three", "Four", "Five"];

interface ListMessageProps<Row extends object, Scope> {
  list: List<Row, Scope>;
  names: { one: string; many: string };
  icon: Icon;
  /** Says that the list is empty, also because of its filters, in the list's own words. */
  emptyTitle?: string;
  /** What to do about an empty list, in words and as a button. */
  hint?: string;
  fill?: Message["action"];
  /** See `ListBody`. The message goes when its button is pressed. */
  hadFocus: RefObject<boolean>;
}

function messageOf<Row extends object, Scope>(
  { list, names, icon, emptyTitle, hint, fill }: ListMessageProps<Row, Scope>,
  { answer, page, filters, loading }: ReturnType<List<Row, Scope>["state"]>,
): Message | null {
  // Until another query or page is answered, nobody knows whether it is empty.
  if (!answer || loading === "query" || loading === "page") return null;
  if (!answer.ok) {
    return {
      failed: true,
      icon: WarningCircleIcon,
      title: `The ${names.many} could not be loaded`,
      text: answer.reason,
      action: { label: "Try again", icon: ArrowClockwiseIcon, run: list.reload },
    };
  }
  if (answer.data.rows.length > 0) return null;
  if (page > 0) {
    const back = { label: "First page", icon: CaretLineLeftIcon, run: () => list.change({ page: 0 }) };
    return { icon, title: `No ${names.many} on this page`, action: back };
  }
  const set = filters.filter(({ operator }) => operator !== "").length;
  const mindsCase = filters.some(({ operator, fieldFunction }) => /like/.test(operator) && !fieldFunction);
  if (emptyTitle || set === 0) {
    return { icon, title: emptyTitle ?? `No ${names.many}`, text: hint, action: fill };
  }
  return {
    icon: FunnelSimpleIcon,
    title: `No ${names.one} matches the filters`,
    text: `${counts[set] ?? set} ${set === 1 ? "filter is" : "filters are"} set.${mindsCase ? " Upper and lower case can matter." : ""}`,
    action: { label: "Clear filters", icon: XIcon, run: () => list.change({ filters: [] }) },
  };
}

/** The empty or error state of a list. */
export function ListMessage<Row extends object, Scope>(props: ListMessageProps<Row, Scope>) {
  const message = messageOf(
    props,
    props.list.useState((state) => state),
  );
  if (!message) return null;
  const { icon: MessageIcon, title, text, failed = false, action } = message;
  return (
    <Middle role={failed ? "alert" : "status"}>
      <MessageIcon size={24} />
      <h2>{title}</h2>
      {text && <p>{text}</p>}
      {action && (
        <Button
          startIcon={<action.icon size={16} />}
          onClick={() => {
            props.hadFocus.current = true;
            action.run();
          }}
        >
          {action.label}
        </Button>
      )}
    </Middle>
  );
}
