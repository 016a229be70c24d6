/** A user task of a running instance. */
export interface UserTask {
  id: string;
  name: string;
  description: string;
  assignee: string | null;
  owner: string | null;
  candidateUsers: string[];
  candidateGroups: string[];
  /** Whoever started the instance may complete the task, whoever has it. */
  initiatorCanCompleteTask?: boolean;
  createTime: string;
  claimTime: string | null;
  dueDate: string | null;
  priority: number;
  delegationState: "pending" | "resolved" | null;
  formKey: string | null;
}
