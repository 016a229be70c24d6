/** What can be allowed, from the least to the most. */
export const privileges = ["Read", "Run", "Change", "Delete", "Grant"] as const;

interface Role {
  /** As access lists store it. */
  readonly name: string;
  /** How many of the privileges it holds, from the first on. */
  readonly level: number;
}

/** Each role may do all that the one before may, and more. */
export const roles: readonly Role[] = [
  { name: "read", level: 1 },
  { name: "run", level: 2 },
  { name: "change", level: 3 },
  { name: "delete", level: 4 },
  { name: "administer", level: 5 },
];
