/*
 * Answers the app's questions about the site itself, lets it trade a key for tokens, and runs
 * several other functions in one request. Open functions work with the site alone, while the
 * others also get the logged-in user. Keys are created and redeemed by the same site.accounts, and
 * both configurations are built from the site's state at the time of the call. A batch goes back
 * into site.run once per entry, with the user of the outer call.
 */
import type { CoreSiteConfigResponse, CoreSitePublicConfig } from '@/core/classes/site/types';
import {
  AUTO_LOGIN_PATH,
  type BatchAnswer,
  type FormRecord,
  type FormSource,
  LAUNCH_PATH,
  SETTING_PREFIX,
} from '@/protocol';
import { POLICY_PATH } from '../data/files';
import { toHtml } from '../escape';
import { openFunction, type SiteFunctions, siteFunction } from '../function';
import { asPhp } from '../http/as-php';
import { int, listOf, optional, recordOf, text } from '../parameters';
import { SiteRefusal } from '../refusal';
import type { DemoSite } from '../site';

export const mobile: SiteFunctions = {
  tool_mobile_get_public_config: openFunction({}, (_, { site }) => publicConfig(site)),

  tool_mobile_get_config: siteFunction({}, (_, { site }): CoreSiteConfigResponse => ({
    settings: Object.entries(settings(site)).map(([name, value]) => ({ name, value })),
  })),

  tool_mobile_get_autologin_key: siteFunction({ privatetoken: text }, ({ privatetoken }, { site, user }) => ({
    key: site.accounts.createAutoLoginKey(user, privatetoken),
    autologinurl: site.url + AUTO_LOGIN_PATH,
    warnings: [],
  })),

  tool_mobile_get_tokens_for_qr_login: openFunction(
    { qrloginkey: text, userid: int },
    ({ qrloginkey, userid }, { site }) => {
      // Nobody is logged in here, so the user comes from the key and the id together. The refusal
      // has to precede createTokens, which needs the username.
      const user = site.accounts.useAutoLoginKey(qrloginkey, userid);
      if (!user) throw new SiteRefusal('invalidkey', 'The code has expired. Open the page with the code again.');
      return { ...site.accounts.createTokens(user.username), warnings: [] };
    },
  ),

  tool_mobile_call_external_functions: siteFunction(
    {
      requests: listOf(
        recordOf({
          function: text,
          arguments: optional(text, '{}'),
          settingraw: optional(text),
          settingfileurl: optional(text, '1'),
          settingfilter: optional(text, '0'),
          settinglang: optional(text),
        }),
      ),
    },
    ({ requests }, { site, user, language }): BatchAnswer => ({
      responses: requests.slice(0, site.batchAnswers).map((request) => {
        // Entries past site.batchAnswers are neither run nor answered: with a limit of 2 and 5
        // requests, the caller gets 2 responses and must send the other 3 again. Parsing stays
        // outside the try block, so arguments that aren't valid JSON fail the whole call instead
        // of one entry.
        const params = JSON.parse(request.arguments) as Record<string, FormSource>;
        // Each entry has its own settings; only the language falls back to that of the outer call.
        // They are spread after the arguments below, so they win over arguments with the same
        // names.
        const callSettings: FormRecord = {
          [`${SETTING_PREFIX}fileurl`]: request.settingfileurl,
          [`${SETTING_PREFIX}filter`]: request.settingfilter,
          [`${SETTING_PREFIX}lang`]: request.settinglang ?? language,
        };
        try {
          const answer = site.run(request.function, { ...(params as FormRecord), ...callSettings }, user, true);
          return { error: false, data: asPhp(answer ?? null) };
        } catch (error) {
          // A refusal concerns just this entry, and the loop goes on with the next one. Other
          // errors end the whole batch.
          if (!(error instanceof SiteRefusal)) throw error;
          return { error: true, exception: JSON.stringify(error.toAnswer()) };
        }
      }),
    }),
  ),
};

/**
 * Maintenance is on as soon as site.maintenance is defined, even if the message is empty. The
 * spread of site.publicConfig must stay last, because it replaces the defaults above it.
 */
function publicConfig(site: DemoSite): CoreSitePublicConfig {
  return {
    wwwroot: site.url,
    httpswwwroot: site.url,
    sitename: toHtml(site.courses[0].fullname),
    registerauth: 'email',
    authinstructions: '<p>Log in as "student" or "teacher" with the password "quince".</p>',
    enablewebservices: site.webServices,
    enablemobilewebservice: site.mobileService,
    maintenanceenabled: site.maintenance !== undefined,
    maintenancemessage: site.maintenance ?? '',
    typeoflogin: site.loginType,
    launchurl: site.url + LAUNCH_PATH,
    mobilecssurl: site.stylesUrl,
    identityproviders: [{ name: 'Lisbon University', url: `${site.url}/auth/oauth2/login.php?id=1`, iconurl: '' }],
    country: 'PT',
    agedigitalconsentverification: false,
    supportname: 'Noor Haddad',
    supportemail: 'support@demo.example',
    tool_mobile_disabledfeatures: site.disabledFeatures.join(','),
    tool_mobile_qrcodetype: 2,
    ...site.publicConfig,
  };
}

/**
 * Values are strings, numbers and switches included, as the caller turns each entry into a name
 * and value pair. Entries of site.settings replace defaults of the same name or add new ones.
 */
function settings(site: DemoSite): Record<string, string> {
  return {
    sitepolicy: site.url + POLICY_PATH,
    tool_mobile_disabledfeatures: site.disabledFeatures.join(','),
    tool_mobile_forcelogout: '0',
    tool_mobile_autologout: '0',
    tool_mobile_autologouttime: '0',
    tool_mobile_autologinmintimebetweenreq: '360',
    tool_mobile_customlangstrings: '',
    tool_mobile_custommenuitems: '',
    numsections: '1',
    frontpageloggedin: '0,5,2,7',
    newsitems: '3',
    enabledashboard: '1',
    coursegraceperiodafter: '0',
    coursegraceperiodbefore: '0',
    timezone: 'Europe/Lisbon',
    mygradesurl: `${site.url}/grade/report/overview/index.php`,
    supportavailability: '2',
    ...site.settings,
  };
}
