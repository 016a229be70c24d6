import {
  type ComponentProps,
  type ReactNode,
  type RefObject,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import type { Size } from "../page/coordinates.ts";
import { type Zoom, zoomPercent } from "../page/zoom.ts";

export interface ZoomContainerProps extends Omit<ComponentProps<"div">, "children"> {
  ref: RefObject<HTMLDivElement | null>;
  zoom: Zoom;
  /** Unknown while the image loads. */
  naturalImageDimensions: Size | undefined;
  /** With the rounded percentage in effect. */
  onZoom(percent: number): void;
  /** Gets the size at which the image shows. */
  children(shown: Size): ReactNode;
}

/** Around the page, in pixels. */
const margin = 12;

/** Scrolls a page at its zoom. A new percentage keeps the middle of the view on its place of the page. */
export function ZoomContainer(props: ZoomContainerProps) {
  const { ref, zoom, naturalImageDimensions: natural, onZoom, children, ...attributes } = props;
  const [view, setView] = useState<Size>();
  const percent = natural && view && zoomPercent(zoom, natural, view);
  const shown =
    natural && percent
      ? { width: (natural.width * percent) / 100, height: (natural.height * percent) / 100 }
      : undefined;

  useLayoutEffect(() => {
    const element = ref.current;
    if (!element) return;
    const measure = () =>
      setView({ width: element.clientWidth - 2 * margin, height: element.clientHeight - 2 * margin });
    const observer = new ResizeObserver(measure);
    observer.observe(element);
    measure();
    return () => observer.disconnect();
  }, [ref]);

  /** The middle of the view as shares of the content, taken before a new size clamps the scroll position. */
  const middle = useRef({ x: 0.5, y: 0, isAtTop: true });
  const onScroll = ({ currentTarget: element }: { currentTarget: Element }) => {
    const x = (element.scrollLeft + element.clientWidth / 2) / element.scrollWidth;
    const y = (element.scrollTop + element.clientHeight / 2) / element.scrollHeight;
    middle.current = { x, y, isAtTop: element.scrollTop === 0 };
  };
  const lastPercent = useRef(percent);
  useLayoutEffect(() => {
    const element = ref.current;
    const { x, y, isAtTop } = middle.current;
    if (element && percent && lastPercent.current)
      element.scrollTo(
        x * element.scrollWidth - element.clientWidth / 2,
        isAtTop ? 0 : y * element.scrollHeight - element.clientHeight / 2,
      );
    lastPercent.current = percent;
  }, [ref, percent]);

  useEffect(() => {
    if (percent) onZoom(Math.round(percent));
  }, [percent, onZoom]);

  return (
    <div ref={ref} {...attributes} style={{ padding: margin }} onScroll={onScroll}>
      <div className="zr-pageview-sheet" style={shown}>
        {children(shown ?? { width: 0, height: 0 })}
      </div>
    </div>
  );
}
