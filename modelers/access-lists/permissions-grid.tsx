/**
 * Shows the roles as rows of a table and lets the user tick one of them. The privileges are listed
 * in ascending order, and a role is just a count of how many it takes from the start. Thus
 * "change", the third role, has Read, Run and Change, and dashes for Delete and Grant. Reordering
 * either list changes what the table says about the roles.
 */
const privileges = ["Read", "Run", "Change", "Delete", "Grant"];

/** Cumulative: each role holds the first `privilegeCount` privileges. */
export const roles = ["read", "run", "change", "delete", "administer"].map((name, index) => ({
  name,
  privilegeCount: index + 1,
}));

/**
 * The selected role is kept by the caller, so the boxes follow `selectedRole` and not their own
 * state.
 */
interface Props {
  /** The name of the group or user. */
  readonly assignee: string;
  /** Empty while no role is selected. */
  readonly selectedRole: string;
  /**
   * Gets the role's name on a tick, which replaces the former role, or an empty string when the
   * selected role is unticked.
   */
  updateRole(role: string): void;
}

/** One row for each role, one column for each privilege. */
export const PermissionsComponent = ({ assignee, selectedRole, updateRole }: Props) => (
  <>
    <h3>Role of {assignee}</h3>
    <table className="grid qv-ui-grid acl-permissions" aria-label={`Role of ${assignee}`}>
      <thead>
        <tr>
          <th>Role</th>
          {privileges.map((privilege) => (
            <th key={privilege}>{privilege}</th>
          ))}
        </tr>
      </thead>
      <tbody>
        {roles.map(({ name, privilegeCount }) => (
          <tr key={name}>
            <td>
              <label>
                <input
                  type="checkbox"
                  checked={name === selectedRole}
                  onChange={(event) => updateRole(event.target.checked ? name : "")}
                />
                {name}
              </label>
            </td>
            {privileges.map((privilege, index) => (
              <td key={privilege}>
                {index < privilegeCount ? (
                  <input type="checkbox" aria-label={privilege} checked={name === selectedRole} disabled />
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
