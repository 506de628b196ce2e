import type { SafeHtml } from '@angular/platform-browser';
import { DomSanitizer, Translate } from '@/core/singletons';
import type { CoreLoginErrorMessages, CoreLoginSignupFieldsCategory, CoreLoginSignupProfileField } from '../../types';
import { cleanSiteText } from './site-texts';

const RECOVER_PASSWORD_MARKER = '%%RECOVER_PASSWORD%%';

/** @param keys Translation keys by validator; those without one are left out. */
export function getErrorMessages(keys: CoreLoginErrorMessages): CoreLoginErrorMessages {
  return Object.fromEntries(
    Object.entries(keys)
      .filter(([, key]) => !!key)
      .map(([validator, key]) => [validator, Translate.instant(key)]),
  );
}

/** The profile fields that people fill in when they create an account, by category. */
export function formatProfileFieldsForSignup<Field extends CoreLoginSignupProfileField>(
  profileFields: Field[] = [],
): CoreLoginSignupFieldsCategory<Field>[] {
  const categories = new Map<number, CoreLoginSignupFieldsCategory<Field>>();
  for (const field of profileFields) {
    if (!field.signup || !field.categoryid) continue;

    const id = Number(field.categoryid);
    const category = categories.get(id) ?? { id, name: field.categoryname ?? '', fields: [] };
    category.fields.push(field);
    categories.set(id, category);
  }
  return [...categories.values()].sort((a, b) => a.id - b.id);
}

/**
 * The help for people who have entered a wrong password too often. A tap on its link opens the page for forgotten
 * passwords.
 */
export function buildExceededAttemptsHTML(
  canContactSupport: boolean,
  canRecoverPassword: boolean,
): SafeHtml | string | null {
  if (canRecoverPassword) {
    const key = canContactSupport
      ? 'core.login.exceededloginattempts'
      : 'core.login.exceededloginattemptswithoutsupport';
    return withRecoverPasswordLink(key);
  }
  return canContactSupport ? Translate.instant('core.login.exceededloginattemptswithoutpassword') : null;
}

function withRecoverPasswordLink(key: string): SafeHtml {
  const text = cleanSiteText(Translate.instant(key, { recoverPassword: RECOVER_PASSWORD_MARKER }));
  const linkText = cleanSiteText(Translate.instant('core.login.exceededloginattemptsrecoverpassword'));
  // Not sanitised as a whole, as that would remove the attributes `role` and `style`.
  return DomSanitizer.bypassSecurityTrustHtml(
    text.replace(RECOVER_PASSWORD_MARKER, () => `<a href="#" role="button" style="color: inherit">${linkText}</a>`),
  );
}
