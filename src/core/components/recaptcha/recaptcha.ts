import { Component, Input, type OnInit } from '@angular/core';
import { Subscription } from 'rxjs';
import { isOn } from '@/core/directives/flags';
import { CoreLang } from '@/core/services/lang';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { Zone } from '@/core/singletons';
import { CorePath } from '@/core/singletons/path';
import { POST_TO_APP } from '@/protocol';

/** The messages that the page with the captcha sends. */
type CaptchaMessage = { action: 'callback'; value: string } | { action: 'expired' };

/** Defines the functions that the page with the captcha calls. */
const REPORT_SCRIPT = `
  window.recaptchacallback = (value) => ${POST_TO_APP}(JSON.stringify({ action: 'callback', value }));
  window.recaptchaexpiredcallback = () => ${POST_TO_APP}(JSON.stringify({ action: 'expired' }));`;

/** A field for the answer to a site's captcha, which the user solves on a page of the site. */
@Component({
  selector: 'core-recaptcha',
  templateUrl: './recaptcha.html',
  styleUrl: './recaptcha.scss',
  standalone: false,
})
export class CoreRecaptchaComponent implements OnInit {
  /** The object that gets the answer. */
  @Input() model: Record<string, unknown> = {};
  /** The name of the property for the answer. */
  @Input() modelValueName = 'recaptcharesponse';
  /** The public key of the captcha. Without it, the site doesn't ask for an answer. */
  @Input() publicKey?: string;
  /** Address of the site; the current one by default. */
  @Input() siteUrl = '';
  @Input({ transform: isOn }) showRequiredError = false;

  /** Whether an answer was given, but is too old to be accepted. */
  expired = false;
  protected lang?: string;

  constructor() {
    void this.initLang();
  }

  ngOnInit(): void {
    this.siteUrl ||= CoreSites.getRequiredCurrentSite().getURL();
  }

  answerRecaptcha(): void {
    const browser = CoreUtils.openInApp(
      CorePath.concatenatePaths(this.siteUrl, `webservice/recaptcha.php?lang=${this.lang}`),
    );
    if (!browser) return;

    const subscriptions = new Subscription();
    // If this script can't run in the page, the page can't send its messages, and the user has to close it.
    subscriptions.add(
      browser
        .on('loadstop')
        .subscribe(() => void browser.executeScript({ code: REPORT_SCRIPT }).catch(() => undefined)),
    );
    subscriptions.add(
      browser.on('message').subscribe(({ data }) =>
        Zone.run(() => {
          const message = data as CaptchaMessage | undefined;
          if (message?.action === 'expired') this.expireRecaptchaAnswer();
          if (message?.action !== 'callback') return;

          this.expired = false;
          this.model[this.modelValueName] = message.value;
          browser.close();
          subscriptions.unsubscribe();
        }),
      ),
    );
  }

  /** Removes the answer, so that the user has to solve the captcha again. */
  expireRecaptchaAnswer(): void {
    this.expired = true;
    this.model[this.modelValueName] = '';
  }

  private async initLang(): Promise<void> {
    this.lang = await CoreLang.getCurrentLanguage('lms');
  }
}
