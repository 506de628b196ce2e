import { CoreEvents } from './events';

type FormValue = string | boolean | string[];

/** Helpers for pages with a form. */
export class CoreForms {
  private static lastIds = new Map<string, number>();

  /**
   * Tells that a form was saved, so that its drafts can be deleted.
   *
   * @param online Whether the data reached the site.
   */
  static triggerFormSubmittedEvent(form: HTMLElement | null | undefined, online?: boolean, siteId?: string): void {
    CoreEvents.trigger(CoreEvents.FORM_ACTION, { action: 'submit', form: form ?? undefined, online: !!online }, siteId);
  }

  /** Tells that a form was left without saving it. */
  static triggerFormCancelledEvent(form: HTMLElement | null | undefined, siteId?: string): void {
    CoreEvents.trigger(CoreEvents.FORM_ACTION, { action: 'cancel', form: form ?? undefined }, siteId);
  }

  /**
   * The values of a form's fields by name: a boolean for a check box, and a list for a field where several options can
   * be chosen.
   */
  static getDataFromForm(form: HTMLFormElement): Record<string, FormValue> {
    const data: Record<string, FormValue> = {};
    for (const field of Array.from(form.elements)) {
      if (!('name' in field) || !field.name || field instanceof HTMLButtonElement || this.isStandIn(field)) continue;
      const name = String(field.name);

      if (field instanceof HTMLInputElement && field.type === 'checkbox') data[name] = field.checked;
      else if (field instanceof HTMLInputElement && field.type === 'radio')
        data[name] = field.checked ? field.value : (data[name] ?? '');
      else if (field instanceof HTMLInputElement && field.type === 'submit') continue;
      else if (field instanceof HTMLSelectElement && field.multiple)
        data[name] = Array.from(field.selectedOptions, ({ value }) => value);
      else if ('value' in field) data[name] = String(field.value);
    }
    return data;
  }

  /** Whether it only stands for a field while the page scrolls to that. It misses what is typed meanwhile. */
  static isStandIn(field: Element): boolean {
    return field.matches('.cloned-input');
  }

  /** Makes an element id that begins with the prefix and is unique in the app. */
  static uniqueId(prefix: string): string {
    const id = (this.lastIds.get(prefix) ?? 0) + 1;
    this.lastIds.set(prefix, id);
    return `${prefix}-${id}`;
  }
}
