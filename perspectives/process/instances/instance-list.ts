/*
 * Describes how lists of running instances are loaded, filtered, sorted and labeled, for processes
 * and cases alike. What differs between the two comes from the `ServiceFamily`, such as the path
 * and the name of the list in the answer. Screens share the lists created here, whereas a dialog
 * can build its own from the same options.
 */
import { BriefcaseIcon, FlowArrowIcon } from "@phosphor-icons/react";
import { optionalQuery, pageQuery, readWorkflowPage, sortQuery } from "#content/workflow";
import {
  caseFamily,
  type ProcessInstance,
  processFamily,
  readInstance,
  type ServiceFamily,
} from "#perspectives/process/services";
import { buildListFilterQuery, createList, dayFilter, type FilterRules } from "#shell/widgets";

export interface InstanceScope {
  /** Leaves out the instances of other subscriptions of the tenant. */
  currentOnly: boolean;
  /** Also loads the variables, which show what needs attention. */
  withVariables: boolean;
}

/**
 * Maps a column and its operator to a query parameter: `like` on `name` is sent as
 * `nameLikeIgnoreCase`, `eq` as `name`.
 */
const instanceFilters: FilterRules = {
  name: { eq: "name", like: "nameLikeIgnoreCase" },
  startTime: dayFilter("started", ["gt", "ge", "lt", "le"]),
  dueDate: dayFilter("due", ["gt", "ge", "lt", "le", "eq"], { withDays: true }),
  startUserId: { eq: "startedBy" },
};

/** The running instances, the newest first. */
export const instanceListOptions = ({
  instances,
}: ServiceFamily): Parameters<typeof createList<ProcessInstance, InstanceScope>>[0] => ({
  sort: "startTime",
  order: "desc",
  scope: { currentOnly: false, withVariables: false },
  // What remains in `query` serves both paging and sorting. The parts are joined without a
  // separator, so each one after the first has to bring its own.
  load: ({ signal, filters, scope, ...query }) =>
    readWorkflowPage(
      [
        `${instances.path}?${pageQuery(query)}${sortQuery(query)}`,
        buildListFilterQuery(filters, instanceFilters),
        optionalQuery(instances.includeVariables, scope.withVariables),
        optionalQuery("filterByCurrentSubscription", scope.currentOnly),
      ].join(""),
      instances.listName,
      readInstance,
      signal,
    ),
});

/**
 * Created once with the module, so selection and scope outlast the screens that show them. The
 * keys are the values of `wfService`.
 */
export const instanceLists = {
  process: createList(instanceListOptions(processFamily)),
  case: createList(instanceListOptions(caseFamily)),
};

/** The names, icon and hint of a `ListTable` of instances. */
export const instanceListLook = ({ wfService }: ServiceFamily) => ({
  names: { one: `${wfService} instance`, many: `${wfService} instances` },
  icon: wfService === "case" ? BriefcaseIcon : FlowArrowIcon,
  emptyHint: `Start one from a ${wfService} model.`,
});
