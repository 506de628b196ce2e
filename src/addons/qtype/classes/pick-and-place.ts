import { dragCopy } from './drag-copy';
import { scrollAtEdges } from './scroll-at-edges';

export interface PickAndPlaceOptions {
  /** Selector of what can be moved. */
  items: string;
  /** Selector of where it can be put. */
  targets: string;
  /** Whether a target has room for more than one item. */
  hasRoom?: boolean;
  /** @param point Where on the screen; nothing when it was done with the keyboard. */
  place(item: HTMLElement, target: HTMLElement, point?: { x: number; y: number }): void;
  /** Called when an item was dragged to no target, or was tapped once more while it was picked. */
  takeBack?(item: HTMLElement): void;
}

/** From this distance in pixels on, a finger drags and doesn't tap. */
const DRAG_DISTANCE = 6;

/** On what can be dragged: there a finger doesn't scroll the page. */
const ITEM_CLASS = 'core-question-draggable';

/**
 * Lets people move things to places in three ways: by dragging, by tapping first the one and then the other, and with
 * the keyboard or a screen reader as if by tapping. Items and targets may come and go.
 */
export class PickAndPlace {
  private picked?: HTMLElement;
  private drag?: AbortController;
  private hasDragged = false;
  private readonly listening = new AbortController();

  constructor(
    private readonly root: HTMLElement,
    private readonly options: PickAndPlaceOptions,
  ) {
    const { signal } = this.listening;
    root.addEventListener('pointerdown', (event) => this.onPointerDown(event), { signal });
    root.addEventListener('click', (event) => this.onClick(event), { signal });
    root.addEventListener('keydown', (event) => this.onKey(event), { signal });
    // a finger on an item must not swipe the page around it
    root.addEventListener('touchstart', (event) => this.find(event, options.items) && event.stopPropagation(), {
      signal,
      passive: true,
    });
    this.refresh();
  }

  /** Makes new items and targets known to keyboards and screen readers. */
  refresh(): void {
    const { items, targets, hasRoom } = this.options;
    this.root.querySelectorAll<HTMLElement>(items).forEach((item) => item.classList.add(ITEM_CLASS));
    this.root.querySelectorAll<HTMLElement>(`${items}, ${targets}`).forEach((element) => {
      const holdsItem = !!element.querySelector(items);
      // a target without room is reached through the item in it
      if (holdsItem && !hasRoom) {
        element.removeAttribute('tabindex');
        element.removeAttribute('role');
      } else {
        element.tabIndex = 0;
        element.setAttribute('role', holdsItem ? 'group' : 'button');
      }
    });
  }

  unpick(): void {
    this.picked?.classList.remove('selected');
    this.picked?.removeAttribute('aria-pressed');
    this.picked = undefined;
  }

  destroy(): void {
    this.drag?.abort();
    this.listening.abort();
  }

  private find(event: Event, selector: string): HTMLElement | null {
    return event.target instanceof Element ? event.target.closest<HTMLElement>(selector) : null;
  }

  private onClick(event: MouseEvent): void {
    // this click is only the end of a drag with the mouse
    if (this.hasDragged) return;
    this.tap(event, event.detail ? { x: event.clientX, y: event.clientY } : undefined);
  }

  private onKey(event: KeyboardEvent): void {
    if (event.key === 'Escape') this.unpick();
    if (
      (event.key !== 'Enter' && event.key !== ' ') ||
      !this.find(event, `${this.options.items}, ${this.options.targets}`)
    )
      return;
    event.preventDefault();
    this.tap(event);
  }

  private tap(event: Event, point?: { x: number; y: number }): void {
    const { items, targets, place, takeBack } = this.options;
    const { picked } = this;
    const item = this.find(event, items);
    const target = this.find(event, targets);
    if (picked && item === picked) {
      this.unpick();
      takeBack?.(picked);
    } else if (picked && target) {
      this.unpick();
      place(picked, target, point);
      // the item has lost the focus, as it was moved to another element
      if (!point) queueMicrotask(() => picked.focus({ preventScroll: true }));
    } else if (item) {
      this.pick(item);
    }
    this.refresh();
  }

  private pick(item: HTMLElement): void {
    this.unpick();
    this.picked = item;
    item.classList.add('selected');
    item.setAttribute('aria-pressed', 'true');
  }

  private onPointerDown(down: PointerEvent): void {
    this.hasDragged = false;
    const item = this.find(down, this.options.items);
    if (!item || !down.isPrimary || down.button) return;

    this.drag?.abort();
    const drag = (this.drag = new AbortController());
    const { signal } = drag;
    let copy: HTMLElement | undefined, over: HTMLElement | undefined, scrollTo: ((y: number) => void) | undefined;
    signal.addEventListener('abort', () => {
      copy?.remove();
      over?.classList.remove('core-question-over');
      item.classList.remove('beingdragged');
    });

    window.addEventListener(
      'pointermove',
      (move) => {
        const x = move.clientX - down.clientX;
        const y = move.clientY - down.clientY;
        if (!copy) {
          if (Math.hypot(x, y) < DRAG_DISTANCE) return;
          this.hasDragged = true;
          this.unpick();
          copy = dragCopy(item);
          item.classList.add('beingdragged');
          scrollTo = scrollAtEdges(item, signal);
        }
        copy.style.transform = `translate(${x}px, ${y}px)`;
        scrollTo?.(move.clientY);
        over?.classList.remove('core-question-over');
        over = this.targetAt(move);
        over?.classList.add('core-question-over');
      },
      { signal },
    );
    // Safari would select the text around the item
    window.addEventListener('selectstart', (event) => event.preventDefault(), { signal });
    window.addEventListener('pointercancel', () => drag.abort(), { signal });
    window.addEventListener(
      'pointerup',
      (up) => {
        drag.abort();
        if (!copy) return;
        // reset after the click that ends the drag: the next click may come from a screen reader, without a pointer
        setTimeout(() => {
          this.hasDragged = false;
        });
        const target = this.targetAt(up);
        if (target) this.options.place(item, target, { x: up.clientX, y: up.clientY });
        else this.options.takeBack?.(item);
        this.refresh();
      },
      { signal },
    );
  }

  private targetAt({ clientX, clientY }: PointerEvent): HTMLElement | undefined {
    const target = document.elementFromPoint(clientX, clientY)?.closest<HTMLElement>(this.options.targets);
    return target && this.root.contains(target) ? target : undefined;
  }
}
