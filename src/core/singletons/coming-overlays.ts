/** Dialogs, menus and the like that were asked for, but don't cover the screen yet. */
export const comingOverlays = new Set<object>();

let lastTapped: EventTarget | null = null;

// When somebody taps a button twice, the second tap comes before anything covers the screen. It is ignored, as the user
// means only one.
document.addEventListener(
  'click',
  (event) => {
    if (!event.isTrusted) return;
    if (comingOverlays.size && event.target === lastTapped) {
      event.preventDefault();
      event.stopImmediatePropagation();
    }
    lastTapped = event.target;
  },
  true,
);
