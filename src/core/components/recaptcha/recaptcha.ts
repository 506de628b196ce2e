import { Component, Input, type OnInit } from '@angular/core';
import { Subscription } from 'rxjs';
import { isOn } from '@/core/directives/flags';
import { CoreLang } from '@/core/services/lang';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { Zone } from '@/core/singletons';
import { CorePath } from '@/core/singletons/path';
import { POST_TO_APP } from '@/protocol';

/** What the captcha page reports. */
type CaptchaMessage = { action: 'callback'; value: string } | { action: 'expired' };

/** Defines what the captcha page calls. */
const REPORT_SCRIPT = `
  window.recaptchacallback = (value) => ${POST_TO_APP}(JSON.stringify({ action: 'callback', value }));
  window.recaptchaexpiredcallback = () => ${POST_TO_APP}(JSON.stringify({ action: 'expired' }));`;

/** A field for the answer to a site's captcha, which the user solves on a page of the site. */
@Component({ selector: 'core-recaptcha', templateUrl: './recaptcha.html', styleUrl: './recaptcha.scss', standalone: false })
export class CoreRecaptchaComponent implements OnInit {
  /** Gets the answer. */
  @Input() model: Record<string, unknown> = {};
  /** Under which name. */
  @Input() modelValueName = 'recaptcharesponse';
  /** Without it the site wants no answer. */
  @Input() publicKey?: string;
  /** Default: the current site. */
  @Input() siteUrl = '';
  @Input({ transform: isOn }) showRequiredError = false;

  /** Whether there was an answer that doesn't count any more. */
  expired = false;
  protected lang?: string;

  constructor() {
    void this.initLang();
  }

  ngOnInit(): void {
    this.siteUrl ||= CoreSites.getRequiredCurrentSite().getURL();
  }

  answerRecaptcha(): void {
    const browser = CoreUtils.openInApp(CorePath.concatenatePaths(this.siteUrl, `webservice/recaptcha.php?lang=${this.lang}`));
    if (!browser) return;

    const subscriptions = new Subscription();
    // a page that runs no scripts of the app can't report: the user closes it
    subscriptions.add(browser.on('loadstop').subscribe(() => void browser.executeScript({ code: REPORT_SCRIPT }).catch(() => undefined)));
    subscriptions.add(browser.on('message').subscribe(({ data }) => Zone.run(() => {
      const message = data as CaptchaMessage | undefined;
      if (message?.action === 'expired') this.expireRecaptchaAnswer();
      if (message?.action !== 'callback') return;

      this.expired = false;
      this.model[this.modelValueName] = message.value;
      browser.close();
      subscriptions.unsubscribe();
    })));
  }

  /** Asks for another answer. */
  expireRecaptchaAnswer(): void {
    this.expired = true;
    this.model[this.modelValueName] = '';
  }

  private async initLang(): Promise<void> {
    this.lang = await CoreLang.getCurrentLanguage('lms');
  }
}
