import { styled } from "@mui/material";
import type { Column } from "./column-layout.ts";
import type { HeadCell } from "./head-cell.ts";

const Line = styled("i")(({ theme }) => ({
  display: "inline-block",
  height: 8,
  borderRadius: 4,
  verticalAlign: "middle",
  background: theme.vars.palette.line,
}));

const widths = [62, 79, 50, 71, 58, 83];

/** Gray bars in place of the first rows, fading downwards. */
export function SkeletonRows<Row>({ columns }: { columns: readonly Column<HeadCell<Row>>[] }) {
  return (
    <tbody aria-hidden>
      {widths.map((width, row) => (
        <tr key={width} style={{ opacity: 1 - row * 0.15 }}>
          {columns.map(({ cell }, column) => (
            <td key={`${cell.id} ${cell.jsonPrefix}`} className={cell.numeric ? "numeric" : undefined}>
              <Line style={{ width: cell.numeric ? 16 : `${widths[(row + column) % widths.length]}%` }} />
            </td>
          ))}
        </tr>
      ))}
    </tbody>
  );
}
