/*
 * Lists the perspectives with a name to select, buttons to move and a switch to enable each of
 * them. It holds no state: what a row shows comes from the callbacks in its props, and each action
 * goes back to the parent, which has to pass new props for the list to change.
 */
import { ButtonBase, Switch, styled } from "@mui/material";
import { tokens } from "#shell/theme";
import { MoveButtons } from "./move-buttons.tsx";

/**
 * The row styles hang on attributes that the component sets. React writes false into aria and data
 * attributes as the text "false", so the selectors test for true and not for mere presence. The
 * move buttons show only while their row is hovered or has the focus within, which keeps them
 * reachable by keyboard.
 */
const List = styled("ul")(({ theme }) => ({
  listStyle: "none",
  margin: 0,
  padding: 8,
  overflow: "auto",
  borderRight: `1px solid ${theme.vars.palette.line}`,
  "& li": {
    display: "flex",
    alignItems: "center",
    gap: 2,
    height: tokens.height.listRow,
    paddingRight: 8,
    borderRadius: tokens.radius.control,
  },
  "& li:hover": { background: theme.vars.palette.hover },
  "& li[aria-current=true]": { background: theme.vars.palette.hereSoft, fontWeight: 500 },
  "& li[data-changed=true]": { boxShadow: `inset 3px 0 ${theme.vars.palette.carried}` },
  "& .name": {
    flex: 1,
    justifyContent: "flex-start",
    height: "100%",
    padding: "0 8px",
    font: "inherit",
    borderRadius: "inherit",
  },
  "& .name[data-off=true]": { color: theme.vars.palette.faint },
  "& li:not(:hover, :focus-within) .move": tokens.hiddenFromAfar,
}));

interface PerspectiveListProps {
  /**
   * Each perspective may occur just once, since it is also the key of its row.
   */
  order: string[];
  titleOf(perspective: string): string;
  isEnabled(perspective: string): boolean;
  isChanged(perspective: string): boolean;
  selected: string;
  onSelect(perspective: string): void;
  onEnable(perspective: string, enabled: boolean): void;
  /**
   * Receives the complete new order, not the single move.
   */
  onOrder(order: string[]): void;
}

/** The perspectives in the order of the rail. */
export function PerspectiveList(props: PerspectiveListProps) {
  const { order, titleOf, isEnabled, isChanged, selected, onSelect, onEnable, onOrder } = props;
  return (
    <List aria-label="Perspectives">
      {order.map((perspective, position) => (
        <li key={perspective} aria-current={perspective === selected} data-changed={isChanged(perspective)}>
          <ButtonBase
            className="name"
            data-off={!isEnabled(perspective)}
            onClick={() => onSelect(perspective)}
          >
            {titleOf(perspective)}
          </ButtonBase>
          <MoveButtons name={titleOf(perspective)} position={position} list={order} onMove={onOrder} />
          <Switch
            checked={isEnabled(perspective)}
            slotProps={{ input: { "aria-label": `Enable ${titleOf(perspective)}` } }}
            onChange={({ target }) => onEnable(perspective, target.checked)}
          />
        </li>
      ))}
    </List>
  );
}
