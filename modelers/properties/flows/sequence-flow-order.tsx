import { isSameJson, readRecord, readText, storedValue } from "#base/json";
import { type AbstractShape, Edge, Shape } from "#diagram/shapes";
import { textOf } from "#diagram/stencilsets";
import { type FormProps, type PropertyPopup, popupEditor } from "#modelers/frame";
import { type Column, type EditedList, ListEditor } from "#modelers/kit";
import { readFlowOrder } from "./flow-values.ts";

interface OrderRow {
  /** The flow's resource id. */
  readonly id: string;
  readonly targetTitle: string;
  readonly targetType: string;
}

type Order = EditedList<OrderRow>;

const columns: readonly Column<OrderRow>[] = [
  { title: "Leads to", render: ({ targetTitle }) => targetTitle },
  { title: "Type", render: ({ targetType }) => targetType },
];

const outgoingFlows = (shape: AbstractShape): OrderRow[] =>
  (shape instanceof Shape ? shape.outgoing : [])
    .filter((edge) => edge instanceof Edge)
    .filter(({ stencil }) => stencil.idWithoutNs === "SequenceFlow")
    .map((edge) => {
      const target = edge.getTarget();
      return {
        id: edge.resourceId,
        targetTitle: readText(target?.properties.get("diagram-name")),
        targetType: target ? textOf(target.stencil.title) : "Not connected",
      };
    });

const OrderForm = ({ draft, onChange }: FormProps<Order>) => (
  <ListEditor
    label="Outgoing flows"
    list={draft}
    columns={columns}
    isReorderable
    isFixed
    emptyText="No sequence flow leaves this element."
    onChange={onChange}
  />
);

/** The order in which a gateway tests the conditions of its flows. */
export const sequenceFlowOrder: PropertyPopup = {
  type: "sequenceflow-order",
  ...popupEditor<Order>({
    size: "small",
    read(value, { shape }) {
      const ids = readFlowOrder(value);
      if (!ids) return undefined;
      // Flows that were drawn after the last save come last.
      const placeOf = ({ id }: OrderRow) => (ids.includes(id) ? ids.indexOf(id) : ids.length);
      return { items: outgoingFlows(shape).sort((a, b) => placeOf(a) - placeOf(b)), selected: -1 };
    },
    write({ items }, { value }) {
      const ids = items.map(({ id }) => id);
      if (isSameJson(ids, readFlowOrder(value))) return { value };
      return { value: ids.length > 0 ? { ...readRecord(storedValue(value)), sequenceFlowOrder: ids } : null };
    },
    Form: OrderForm,
  }),
};
