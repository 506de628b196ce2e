import { HostAttributeToken, inject } from '@angular/core';
import { isFalseOrZero, isTrueOrOne } from '@/core/services/utils/values';

/** Reads an input that is off by default. Templates may pass a boolean, a number or a text. */
export function isOn(value: unknown): boolean {
  return isTrueOrOne(value);
}

/** Reads an input that is on by default. Templates may pass a boolean, a number or a text. */
export function isNotOff(value: unknown): boolean {
  return !isFalseOrZero(value);
}

/**
 * Whether the template has the attribute of a directive without a value. The input can't tell that, as it gets an empty
 * text in both cases.
 */
export function isBareAttribute(name: string): boolean {
  return inject(new HostAttributeToken(name), { optional: true }) === '';
}
