import { CoreForms } from '@/core/singletons/forms';
import type { CoreSitePluginsArgs } from '../types';

/** Arguments together with the fields of a form, which count more. Pages below may have one of the same name: that of the element's page is meant. */
export function addFormData(args: CoreSitePluginsArgs, formName: string | undefined, element: HTMLElement): CoreSitePluginsArgs {
  if (!formName) return args;
  const forms = Array.from(document.forms).filter((form) => form.getAttribute('name') === formName);
  const page = element.closest('.ion-page');
  const form = forms.find((candidate) => page?.contains(candidate)) ?? forms[0];
  return form ? { ...args, ...CoreForms.getDataFromForm(form) } : args;
}
