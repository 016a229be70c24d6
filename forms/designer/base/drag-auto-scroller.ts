/** Scrolls a container, one step a frame, while a drag stays near its top or bottom edge. */
export class DragAutoScroller {
  /**
   * The zone is in pixels from each edge of the container and the speed is in pixels a frame, so 8
   * is about 480 pixels a second at 60 frames.
   */
  readonly options = { scrollSpeedPixels: 8, triggerZoneHeight: 30 };
  container: Element | undefined;
  /** -1 is up, 1 is down. */
  currentScrollDirection = 0;
  animationFrameId: number | null = null;

  checkForScroll(container: Element, clientY: number): void {
    this.container = container;
    const { top, bottom } = container.getBoundingClientRect();
    const zone = this.options.triggerZoneHeight;
    // With the top at 100, a pointer at 129 scrolls up and one at 130 doesn't. A container already
    // at its top falls through to the check of the bottom edge.
    if (clientY < top + zone && canScroll(container, -1)) this.setScrollState(-1);
    else this.setScrollState(clientY > bottom - zone && canScroll(container, 1) ? 1 : 0);
  }

  stopScrolling(): void {
    this.setScrollState(0);
  }

  /**
   * Keeps at most one frame pending. While one is, a new direction is only stored, since
   * `scrollLoop` reads it when it runs; zero cancels the frame.
   */
  private setScrollState(direction: number): void {
    this.currentScrollDirection = direction;
    if (this.animationFrameId !== null) {
      if (direction !== 0) return;
      cancelAnimationFrame(this.animationFrameId);
    }
    this.animationFrameId = direction === 0 ? null : requestAnimationFrame(() => this.scrollLoop());
  }

  private scrollLoop(): void {
    const { container, currentScrollDirection: direction } = this;
    // Cleared first, or `setScrollState` would take the finished frame for a pending one and
    // request no other.
    this.animationFrameId = null;
    container?.scrollBy({ top: direction * this.options.scrollSpeedPixels, behavior: "instant" });
    this.setScrollState(container && canScroll(container, direction) ? direction : 0);
  }
}

function canScroll({ scrollTop, scrollHeight, clientHeight }: Element, direction: number): boolean {
  // Only `scrollTop` has a fraction.
  return direction < 0 ? scrollTop > 0 : Math.ceil(scrollTop) < scrollHeight - clientHeight;
}
