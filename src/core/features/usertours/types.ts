import type { Type } from '@angular/core';

export type CoreUserTourSide = 'top' | 'bottom' | 'start' | 'end';
export type CoreUserTourAlignment = 'start' | 'center' | 'end';

/** An explanation of an element. Each user sees it only once. */
export interface CoreUserTourRequest {
  id: string;
  component: Type<unknown>;
  componentProps?: Record<string, unknown>;
  /** The element to explain. Without it, the explanation covers the screen. */
  focus?: HTMLElement;
  /** The side of the element on which the explanation is shown. Required with `focus`. */
  side?: CoreUserTourSide;
  alignment?: CoreUserTourAlignment;
  /** Id of a tour that must be shown before this one. */
  after?: string;
  /** Time between the two tours, in milliseconds. */
  afterTimeout?: number;
  /** The tour is withdrawn when this element isn't visible any more. */
  watch?: HTMLElement;
}

/** Cancels a tour that isn't needed any more. */
export interface CoreUserTourHandle {
  cancel(): void;
}

export interface CoreUserTourDirectiveOptions extends Omit<CoreUserTourRequest, 'focus'> {
  /** Finds the element to explain, if it isn't the given one. */
  getFocusedElement?(element: HTMLElement): HTMLElement;
}

/** Values of style properties, by their names. */
export type CoreInlineStyles = Record<string, string>;
