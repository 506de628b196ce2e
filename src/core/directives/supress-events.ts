import { Directive, ElementRef, EventEmitter, inject, Input, type OnInit, Output } from '@angular/core';
import { isBareAttribute } from '@/core/directives/flags';
import { CoreLogger } from '@/core/singletons/logger';

const ALL_EVENTS = ['click', 'mousedown', 'touchmove', 'touchstart'];

function stop(event: Event): void {
  event.preventDefault();
  event.stopPropagation();
}

/**
 * Makes a button react when the finger is lifted, and keeps its events from the elements around it. So a button beside
 * a field doesn't take the focus from it, and the keyboard stays open. `onClick` doesn't emit for keys, so these need
 * their own listener.
 */
@Directive({ selector: '[core-suppress-events]', standalone: false })
export class CoreSupressEventsDirective implements OnInit {
  /** The events to stop: one, or a list. Without a value or with "all", all of them; with an empty text, none. */
  @Input({ alias: 'core-suppress-events' }) suppressEvents?: string | string[];

  @Output() readonly onClick = new EventEmitter<Event>();

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly isBare = isBareAttribute('core-suppress-events');

  ngOnInit(): void {
    if (!this.onClick.observed) {
      CoreLogger.getInstance('CoreSupressEventsDirective').error(
        'No onClick output was defined causing this directive to fail',
        this.element,
      );
      return;
    }

    for (const name of this.eventNames()) this.element.addEventListener(name, stop);
    this.element.addEventListener('mouseup', (event) => this.onClick.emit(event));
    this.element.addEventListener('touchend', (event) => {
      // a touch is followed by mouse events, which would press the button a second time
      stop(event);
      this.onClick.emit(event);
    });
  }

  private eventNames(): string[] {
    const events = this.suppressEvents;
    if (events === undefined || events === 'all' || this.isBare) return ALL_EVENTS;
    return Array.isArray(events) ? events : [events].filter((name) => name);
  }
}
