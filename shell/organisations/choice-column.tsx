import { ButtonBase, Skeleton, styled } from "@mui/material";
import { tokens } from "#shell/theme";
import { type Load, LoadStatus } from "#shell/widgets";

const Column = styled("section")(({ theme }) => ({
  display: "flex",
  flexDirection: "column",
  minWidth: 0,
  overflow: "auto",
  padding: "0 8px 8px",
  "& + &": { borderLeft: `1px solid ${theme.vars.palette.line}` },
  "& h2": { ...theme.typography.overline, color: theme.vars.palette.faint, margin: "14px 8px 6px" },
  "& p": { margin: "4px 8px 8px", color: theme.vars.palette.soft },
  "& .MuiSkeleton-root": { margin: "6px 8px", height: 16 },
  "& [role=alert]": { flexWrap: "wrap", margin: "4px 8px" },
}));

const Choice = styled(ButtonBase)(({ theme }) => ({
  display: "block",
  width: "100%",
  padding: "6px 8px",
  textAlign: "left",
  borderRadius: tokens.radius.control,
  ...theme.typography.body1,
  "& small": { ...theme.typography.caption, display: "block", color: theme.vars.palette.soft },
  "&:hover": { background: theme.vars.palette.hover },
  "&[aria-pressed=true]": { background: theme.vars.palette.hereSoft, fontWeight: 500 },
}));

interface ChoiceColumnProps<T> {
  title: string;
  collection: Load<T[]>;
  selectedId: string | undefined;
  onSelect(item: NoInfer<T>): void;
  describe(item: NoInfer<T>): [name: string, detail: string];
}

/** One column of the organization, application and tenant picker. */
export function ChoiceColumn<T extends { id: string }>({
  title,
  collection,
  selectedId,
  onSelect,
  describe,
}: ChoiceColumnProps<T>) {
  return (
    <Column aria-label={title}>
      <h2>{title}</h2>
      {content()}
    </Column>
  );

  function content() {
    if (collection.status === "failed") return <LoadStatus load={collection} name="list" />;
    const items = collection.data;
    if (!items) return [70, 50, 60].map((width) => <Skeleton key={width} width={`${width}%`} />);
    if (items.length === 0) return <p>You have access to none. Ask an administrator for access.</p>;
    return items.map((item) => {
      const [name, detail] = describe(item);
      return (
        <Choice key={item.id} aria-pressed={item.id === selectedId} onClick={() => onSelect(item)}>
          {name}
          <small>{detail}</small>
        </Choice>
      );
    });
  }
}
