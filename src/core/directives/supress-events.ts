import { Directive, ElementRef, EventEmitter, inject, Input, type OnInit, Output } from '@angular/core';
import { isBareAttribute } from '@/core/directives/flags';
import { CoreLogger } from '@/core/singletons/logger';

const ALL_EVENTS = ['click', 'mousedown', 'touchmove', 'touchstart'];

function stop(event: Event): void {
  event.preventDefault();
  event.stopPropagation();
}

/**
 * Makes a button act when the finger leaves it, and keeps its events from the elements around.
 * So a button inside a field does not take the focus, and the keyboard stays open.
 * Keys that press it have to be listened to beside `onClick`.
 */
@Directive({ selector: '[core-suppress-events]', standalone: false })
export class CoreSupressEventsDirective implements OnInit {
  /** The events to stop: "all" when not given, one, or a list. Binding an empty text names none. */
  @Input({ alias: 'core-suppress-events' }) suppressEvents?: string | string[];

  @Output() readonly onClick = new EventEmitter<Event>();

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly isBare = isBareAttribute('core-suppress-events');

  ngOnInit(): void {
    if (!this.onClick.observed) {
      CoreLogger.getInstance('CoreSupressEventsDirective')
        .error('No onClick output was defined causing this directive to fail', this.element);
      return;
    }

    for (const name of this.eventNames()) this.element.addEventListener(name, stop);
    this.element.addEventListener('mouseup', (event) => this.onClick.emit(event));
    this.element.addEventListener('touchend', (event) => {
      stop(event); // or the mouse events that follow a touch would act once more
      this.onClick.emit(event);
    });
  }

  private eventNames(): string[] {
    const events = this.suppressEvents;
    if (events === undefined || events === 'all' || this.isBare) return ALL_EVENTS;
    return Array.isArray(events) ? events : [events].filter((name) => name);
  }
}
