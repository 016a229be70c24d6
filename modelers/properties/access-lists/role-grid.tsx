/*
 * Draws a table with one row for each role and one column for each privilege, and lets one role be
 * chosen. A role of level 3 has boxes in the first three columns and dashes in the other two. The
 * disabled boxes only mirror whether their row is the chosen one.
 */
import { privileges, roles } from "./roles.ts";

interface Props {
  /** The chosen role; nothing before one is chosen. */
  readonly role: string;
  /** Whose role it is. */
  readonly name: string;
  /**
   * Gets the name of the ticked role, which replaces the former one, or an empty string when the
   * chosen role is unticked.
   */
  onChange(role: string): void;
}

/** All roles with what each allows. */
export const RoleGrid = ({ role, name: owner, onChange }: Props) => (
  <>
    <h3>Role of {owner}</h3>
    <table className="grid" aria-label={`Role of ${owner}`}>
      <thead>
        <tr>
          <th>Role</th>
          {privileges.map((privilege) => (
            <th key={privilege}>{privilege}</th>
          ))}
        </tr>
      </thead>
      <tbody>
        {roles.map(({ name, level }) => (
          <tr key={name}>
            <td>
              <label>
                <input
                  type="checkbox"
                  checked={name === role}
                  onChange={(event) => onChange(event.target.checked ? name : "")}
                />
                {name}
              </label>
            </td>
            {privileges.map((privilege, index) => (
              <td key={privilege}>
                {index < level ? (
                  <input type="checkbox" aria-label={privilege} checked={name === role} disabled />
                ) : (
                  "–"
                )}
              </td>
            ))}
          </tr>
        ))}
      </tbody>
    </table>
  </>
);
