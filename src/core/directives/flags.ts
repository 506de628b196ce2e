import { HostAttributeToken, inject } from '@angular/core';
import { isFalseOrZero, isTrueOrOne } from '@/core/services/utils/values';

/** Reads an input that is off unless it is switched on: templates give a boolean, a number or a text. */
export function isOn(value: unknown): boolean {
  return isTrueOrOne(value);
}

/** Reads an input that is on unless it is switched off. */
export function isNotOff(value: unknown): boolean {
  return !isFalseOrZero(value);
}

/** Whether the template gives the attribute of a directive without a value, which its input cannot tell from an empty text. */
export function isBareAttribute(name: string): boolean {
  return inject(new HostAttributeToken(name), { optional: true }) === '';
}
