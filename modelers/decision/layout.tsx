/*
 * Lays out the whole modeler for one model and passes the same props on to each working part. The
 * properties bar and the grid are keyed by `generation`, so a new model mounts them afresh and
 * none of their local state survives from the one before. The toolbar has no such key and stays
 * mounted.
 */
import { useState } from "react";
import { Icon, Tooltips } from "#modelers/kit";
import type { DecisionChange } from "./changes.ts";
import { type DecisionModelerConfig, isShown } from "./configuration.ts";
import { DecisionGridComponent } from "./grid/decision-grid.tsx";
import type { DecisionTableJson } from "./model/decision-table-json.ts";
import type { Model } from "./model/model.ts";
import type { Namespaces } from "./properties-bar/namespaces.ts";
import { DecisionModelPropertiesComponent } from "./properties-bar/properties-bar.tsx";
import { ToolbarComponent } from "./toolbar.tsx";

interface Props {
  readonly root: ShadowRoot;
  readonly model: Model;
  /** Differs for each model. */
  readonly generation: number;
  readonly configuration: DecisionModelerConfig;
  readonly namespaces: Namespaces;
  onChange(change: DecisionChange): void;
  updateDecisionModel(json: DecisionTableJson): void;
}

/** The banner, the toolbar, the properties bar and the grid, from top to bottom. */
export function DecisionModelerComponent(props: Props) {
  const { root, model, generation, configuration } = props;
  // State keeps its initial value, so this remains the generation of the first render. Only a
  // stored model present from the start is checked at once; one loaded later isn't.
  const [firstGeneration] = useState(generation);
  const isStored = model.properties.id !== "";
  return (
    <div className="qv-modeler qv-decision-modeler">
      {Number(configuration.showBanner) === 1 && (
        <div className="decision-banner">
          <Icon name="orvessa_logo" />
        </div>
      )}
      {isShown(configuration.toolbar) && <ToolbarComponent {...props} />}
      <DecisionModelPropertiesComponent
        key={generation}
        {...props}
        isCheckedAtOnce={isStored && generation === firstGeneration}
      />
      <DecisionGridComponent key={`grid ${generation}`} {...props} />
      <Tooltips root={root} />
    </div>
  );
}
