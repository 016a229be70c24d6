/*
 * Shows the models of one kind in a table, either as a page with actions and details or as a
 * picker. Both go through `ModelTable`, which takes its scope from the list object and writes
 * changes of it back there. The page gets its list from the caller, while the picker creates one
 * for itself. Selecting a row opens the details panel, and deletions reload the list.
 */
import { Box } from "@mui/material";
import { CheckIcon } from "@phosphor-icons/react";
import { useState } from "react";
import {
  DetailsPanel,
  LabelledSwitch,
  type ListAction,
  ListTable,
  type RowAction,
  type ToolbarAction,
} from "#shell/widgets";
import { deleteModelAction, importActions } from "./model-actions.tsx";
import { modelColumns } from "./model-columns.ts";
import type { ModelKind, ModelVersion } from "./model-kind.ts";
import { createModelList, type ModelList } from "./model-list.ts";
import { ModelProperties } from "./model-properties.tsx";
import { Versions } from "./versions.tsx";

/** The list in which the actions appear. */
interface VersionList {
  /** It holds only the latest version of each model. */
  isLatest: boolean;
  /** Called after a version was deleted. */
  onDeleted(): void;
}

interface ModelPageProps {
  kind: ModelKind;
  list: ModelList;
  /**
   * Called twice per render with a selection: for the list of latest versions, and for the
   * "Versions" tab, where older ones appear too.
   */
  versionActions(place: VersionList): readonly RowAction<ModelVersion>[];
  toolbarActions: readonly ToolbarAction[];
}

/** The list of models of one kind, with the details of the selected one. */
export function ModelPage({ kind, list, versionActions, toolbarActions }: ModelPageProps) {
  // Null while no row is selected, which hides the details; closing the panel sets it back to
  // null.
  const model = list.useState((state) => state.selectedRow);
  const actions: ListAction<ModelVersion>[] = [
    ...importActions(kind, list),
    ...toolbarActions,
    ...versionActions({ isLatest: true, onDeleted: list.reload }),
    deleteModelAction(kind, "all versions", list.reload),
  ];
  return (
    <Box sx={{ display: "flex", flex: 1, minWidth: 0 }}>
      <ModelTable kind={kind} list={list} actions={actions} />
      {model && (
        <DetailsPanel
          icon={kind.icon}
          title={model.name}
          tabs={[
            { label: "Properties", content: <ModelProperties model={model} describe={kind.describe} /> },
            {
              label: "Versions",
              bare: true,
              content: (
                <Versions
                  key={model.id}
                  kind={kind}
                  modelKey={model.key}
                  actions={(onDeleted) =>
                    versionActions({
                      isLatest: false,
                      // The call inside isn't recursive: a shorthand method doesn't bind its own
                      // name, so `onDeleted` there is the parameter from `Versions`. Both
                      // refreshes are needed, since the deleted version may be the latest one,
                      // which the list shows as well.
                      onDeleted() {
                        onDeleted();
                        list.reload();
                      },
                    })
                  }
                />
              ),
            },
          ]}
          onClose={() => list.select(null)}
        />
      )}
    </Box>
  );
}

interface ModelPickerProps {
  kind: ModelKind;
  onSelect(model: ModelVersion, isSelected: true): void;
}

/** The list in select mode, for a screen that needs a model. It can't change any. */
export function ModelPicker({ kind, onSelect }: ModelPickerProps) {
  // The initializer runs on the first render alone, so page, filters and scope outlast later
  // renders. The list stays bound to the kind of that first render.
  const [list] = useState(() => createModelList(kind));
  const select: RowAction<ModelVersion> = {
    id: "selectObject",
    label: "Select",
    icon: CheckIcon,
    place: "row",
    opens: true,
    run: (model) => onSelect(model, true),
  };
  return <ModelTable kind={kind} list={list} actions={[select]} />;
}

interface ModelTableProps extends Pick<ModelPageProps, "kind" | "list"> {
  actions: readonly ListAction<ModelVersion>[];
}

function ModelTable({ kind, list, actions }: ModelTableProps) {
  const { currentOnly } = list.useState((state) => state.scope);
  // The hint speaks of adding and importing, so it needs a toolbar action. The picker passes a
  // single row action and therefore gets no hint.
  const canAdd = actions.some(({ place }) => place === "toolbar");
  return (
    <ListTable
      list={list}
      headCells={kind.columns ?? modelColumns}
      actions={actions}
      names={kind.names}
      icon={kind.icon}
      emptyHint={canAdd ? "Add one, or import it from a file." : undefined}
      toolbar={
        <LabelledSwitch
          value={currentOnly}
          setValue={(next) => list.change({ scope: { currentOnly: next } })}
          labelText="Show current subscription models only"
        />
      }
    />
  );
}
