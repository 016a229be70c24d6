import { processFamily } from "#perspectives/process/services";
import { TaskList } from "./task-list.tsx";

export default function ProcessTasks() {
  return <TaskList family={processFamily} />;
}
