/*
 * Draws the permits of one access list as a table of two columns, who has them and what they
 * allow, or says in a sentence that there are none.
 */
import { styled } from "@mui/material";
import type { AccessList } from "./access-list.ts";

const Table = styled("table")(({ theme }) => ({
  width: "100%",
  borderCollapse: "collapse",
  "& th": { ...theme.typography.caption, textAlign: "left", color: theme.vars.palette.soft },
  "& th, & td": { padding: "4px 12px 4px 0", verticalAlign: "top", overflowWrap: "anywhere" },
  "& tbody tr": { borderTop: `1px solid ${theme.vars.palette.line}` },
  "& code": { display: "block", whiteSpace: "nowrap", color: theme.vars.palette.faint },
}));

/** The permits of an ACL as a table. */
export function Permits({ acl: { permits } }: { acl: AccessList }) {
  if (permits.length === 0) return <p>This ACL has no permits.</p>;
  // Type and name together make the key of a row, since identities of different types may share a
  // name. The type also shows below the name for that reason.
  return (
    <Table>
      <thead>
        <tr>
          <th>Identity</th>
          <th>Permissions</th>
        </tr>
      </thead>
      <tbody>
        {permits.map(({ name, type, permissions }) => (
          <tr key={`${type} ${name}`}>
            <td>
              {name}
              <code>{type}</code>
            </td>
            <td>{permissions.join(", ")}</td>
          </tr>
        ))}
      </tbody>
    </Table>
  );
}
