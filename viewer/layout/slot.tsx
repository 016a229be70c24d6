import {
  Component,
  type ComponentType,
  createContext,
  type ReactNode,
  useContext,
  useEffect,
  useId,
  useRef,
} from "react";
import { vLogger } from "#viewer/services";
import { type LayoutComponent, readComponents } from "#viewer/store";
import { type LayoutComponentProps, useMarkupFeatures, useNavigableComponent } from "#viewer/ui";

export type Components = Record<string, ComponentType<LayoutComponentProps>>;

/** The viewer's own components, by the names that a layout uses. */
export const ComponentsContext = createContext<Components>({});

/** Shows the component that a slot of the layout names. One that is unknown or fails leaves its place empty. */
export function Slot({ slot }: { slot: LayoutComponent }) {
  const id = useId();
  const markupFeatures = useMarkupFeatures();
  const components = { ...markupFeatures?.components, ...useContext(ComponentsContext) };
  const Named = Object.hasOwn(components, slot.component) ? components[slot.component] : undefined;
  const isUnknown = !Named && markupFeatures !== undefined;
  useEffect(() => {
    if (isUnknown) vLogger.warn(`The layout names the unknown component "${slot.component}"`);
  }, [isUnknown, slot.component]);
  return Named ? (
    <ErrorBoundary key={slot.component}>
      <Named {...slot} id={id} />
    </ErrorBoundary>
  ) : null;
}

/** The controls of a toolbar or a menu, reachable by the arrow keys. */
export function Controls({ list }: { list: unknown }) {
  // biome-ignore lint/suspicious/noArrayIndexKey: slots have no identity but their place
  return readComponents(list).map((slot, position) => <Control key={position} slot={slot} />);
}

function Control({ slot }: { slot: LayoutComponent }) {
  const element = useRef<HTMLDivElement>(null);
  useNavigableComponent({}, element);
  return (
    <div ref={element} className="qv-ny-control">
      <Slot slot={slot} />
    </div>
  );
}

class ErrorBoundary extends Component<{ children: ReactNode }, { hasFailed: boolean }> {
  override state = { hasFailed: false };

  static getDerivedStateFromError = () => ({ hasFailed: true });

  override render() {
    return this.state.hasFailed ? null : this.props.children;
  }
}
