import { caseFamily } from "#perspectives/process/services";
import { TaskList } from "./task-list.tsx";

export default function CaseTaskList() {
  return <TaskList family={caseFamily} />;
}
