/**
 * A mouse has no other way to move a row that runs off the edge: over it, the wheel turns the row, and at the row's end the page. The browser lets
 * nobody else have the wheel while it turns a page: one that passes under the mouse stops at no row.
 */
export function turnRowsByWheel(): void {
  const onWheel = (event: WheelEvent): void => {
    const row = (event.target as Element).closest('.overflow-x-auto');
    if (!row || !event.cancelable || event.ctrlKey) return;
    const place = row.scrollLeft;
    row.scrollBy({ left: event.deltaX + event.deltaY, behavior: 'instant' });
    if (row.scrollLeft !== place) event.preventDefault();
  };
  addEventListener('wheel', onWheel, { passive: false });
}
