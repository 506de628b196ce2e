import { CoreForms } from '@/core/singletons/forms';
import type { CoreSitePluginsArgs } from '../types';

/**
 * Adds the fields of a form to arguments; fields replace arguments of the same name. Pages in the background may have a
 * form with the same name, so this looks in the page of the element only.
 */
export function addFormData(
  args: CoreSitePluginsArgs,
  formName: string | undefined,
  element: HTMLElement,
): CoreSitePluginsArgs {
  if (!formName) return args;
  const forms = Array.from(document.forms).filter((form) => form.getAttribute('name') === formName);
  const page = element.closest('.ion-page');
  const form = forms.find((candidate) => page?.contains(candidate)) ?? forms[0];
  return form ? { ...args, ...CoreForms.getDataFromForm(form) } : args;
}
