import type { Type } from '@angular/core';

export type CoreUserTourSide = 'top' | 'bottom' | 'start' | 'end';
export type CoreUserTourAlignment = 'start' | 'center' | 'end';

/** An explanation of one thing on the screen, shown once to each user. */
export interface CoreUserTourRequest {
  id: string;
  component: Type<unknown>;
  componentProps?: Record<string, unknown>;
  /** The element that is explained. Without it the explanation covers the screen. */
  focus?: HTMLElement;
  /** Where the explanation goes. Needed with `focus`. */
  side?: CoreUserTourSide;
  alignment?: CoreUserTourAlignment;
  /** Id of a tour that comes first. */
  after?: string;
  /** How many milliseconds later. */
  afterTimeout?: number;
  /** An element without which there is nothing to explain. */
  watch?: HTMLElement;
}

/** Withdraws a tour that is no longer wanted. */
export interface CoreUserTourHandle {
  cancel(): void;
}

export interface CoreUserTourDirectiveOptions extends Omit<CoreUserTourRequest, 'focus'> {
  /** Finds what is explained, when it is not the element itself. */
  getFocusedElement?(element: HTMLElement): HTMLElement;
}

/** Values of style properties, by their names. */
export type CoreInlineStyles = Record<string, string>;
