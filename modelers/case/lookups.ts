import { readBody } from "#base/json";

/** Searches the users that the modeling service offers for assignments. */
export class UserService {
  /** @param urls `CASE.APP_URL` */
  constructor(private readonly urls: { getEditorUsersUrl(): string }) {}

  /** Rejects with the body of a failure. */
  getFilteredUsers(filterText?: string, taskId?: string, processInstanceId?: string): Promise<unknown> {
    return lookUp(this.urls.getEditorUsersUrl(), {
      ...(filterText !== undefined && { filter: filterText }),
      ...(taskId && { excludeTaskId: taskId }),
      // The service spells it so.
      ...(processInstanceId && { exclusdeProcessId: processInstanceId }),
    });
  }
}

/** Searches the groups that the modeling service offers for assignments. */
export class GroupService {
  /** @param urls `CASE.APP_URL` */
  constructor(private readonly urls: { getEditorGroupsUrl(): string }) {}

  /** Rejects with the body of a failure. */
  getFilteredGroups(filterText?: string): Promise<unknown> {
    return lookUp(this.urls.getEditorGroupsUrl(), filterText ? { filter: filterText } : {});
  }
}

async function lookUp(url: string, parameters: Record<string, string>): Promise<unknown> {
  const query = `${new URLSearchParams(parameters)}`;
  const response = await fetch(query ? `${url}?${query}` : url);
  const body = await readBody(response);
  return response.ok ? body : Promise.reject(body);
}
