import { animate, keyframes, state, style, transition, trigger } from '@angular/animations';

const SLIDE_TIME = 300;

/** Moves an element in from one side, a little too far and back, and out again in the same way. */
function slide(side: 'fromLeft' | 'fromRight', outside: string, overshoot: string) {
  const frame = (offset: number, opacity: number, x: string) =>
    style({ offset, opacity, transform: `translateX(${x})` });
  return [
    transition(
      `void => ${side}`,
      animate(SLIDE_TIME, keyframes([frame(0, 0, outside), frame(0.7, 1, overshoot), frame(1, 1, '0')])),
    ),
    transition(
      `${side} => void`,
      animate(SLIDE_TIME, keyframes([frame(0, 1, '0'), frame(0.3, 1, overshoot), frame(1, 0, outside)])),
    ),
  ];
}

/** Animations that components put into their `animations`. */
export class CoreAnimations {
  /** `@coreShowHideAnimation`: fades in and out. */
  static readonly SHOW_HIDE = trigger('coreShowHideAnimation', [
    transition(':enter', [style({ opacity: 0 }), animate('500ms ease-in-out', style({ opacity: 1 }))]),
    transition(':leave', [style({ opacity: 1 }), animate('500ms ease-in-out', style({ opacity: 0 }))]),
  ]);

  /** `[@coreSlideInOut]="'fromLeft'"` or `'fromRight'`: slides in from that side and out to it. */
  static readonly SLIDE_IN_OUT = trigger('coreSlideInOut', [
    state('fromLeft', style({ transform: 'translateX(0)', opacity: 1 })),
    state('fromRight', style({ transform: 'translateX(0)', opacity: 1 })),
    ...slide('fromLeft', '-100%', '5%'),
    ...slide('fromRight', '100%', '-5%'),
  ]);
}
