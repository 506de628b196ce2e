/*
 * Shows formatted texts from simple paragraphs to formulas, media, links and frames, with a real
 * site behind them. Each context starts hidden and waits for one shared login, which prepares the
 * databases and services and adds the site. When that is done, "ready" turns true and the element
 * is created. Most examples come from textExample, which differs only in title, text and extra
 * inputs.
 */
import { CoreFilepool } from '@/core/services/filepool';
import { CoreLang } from '@/core/services/lang';
import { CoreSites } from '@/core/services/sites';
import { initializeDatabases } from '@/core/start-up/initialize-databases';
import { takeDatabases } from '@/device';
import type { GalleryExample } from './example';

/**
 * Has no slash at the end, because the paths added to it begin with one.
 */
const SITE = 'http://127.0.0.1:4300';
/**
 * Ends with a slash, so a file name can follow directly, as in "arches.svg".
 */
const MEDIA = `${SITE}/webservice/pluginfile.php/221/mod_page/intro/0/`;

/**
 * Holds the promise and not its result, so examples created while the login is still running wait
 * for the same one. If it fails, it stays stored and the texts remain hidden until the page is
 * loaded again.
 */
let loggedIn: Promise<void> | undefined;

/** Logs in to the demo site, which has to run at the same time. */
async function logIn(): Promise<void> {
  // The databases come first and each step is awaited, so the services are initialised only once
  // the databases are there.
  await takeDatabases();
  await initializeDatabases();
  CoreSites.initialize();
  CoreFilepool.initialize();
  await CoreLang.changeCurrentLanguage('en');
  // Both tokens come from the site and are passed on to newSite, so the site has to answer before
  // it can be added.
  const { token, privateToken } = await CoreSites.getUserToken(SITE, 'student', 'quince');
  await CoreSites.newSite(SITE, token, privateToken);
}

/** An example that shows a text in the same way as the pages of the app. */
function textExample(title: string, text: string, inputs = ''): GalleryExample {
  // The text reaches the element through a binding and is never part of the template, so braces
  // and quotes in it are not read as Angular syntax. The inputs are the opposite: they are pasted
  // into the tag and have to be valid template code, such as [maxHeight]="80".
  return {
    title,
    template: `<core-format-text *ngIf="ready" [text]="text" contextLevel="system" [contextInstanceId]="0" [wsNotFiltered]="true"
      component="gallery" ${inputs}></core-format-text>`,
    context: class {
      /**
       * The right side is the parameter of the function, so each call makes a class with its own
       * text.
       */
      text = text;
      ready = false;

      constructor() {
        // The first example to be created starts the login, and the later ones find the promise
        // and reuse it.
        void (loggedIn ??= logIn()).then(() => (this.ready = true));
      }
    },
  };
}

/**
 * Used twice, once in full and once cut to a height. The link "#1" points to the footnote with id
 * 1, which stands in the example with a page of the site. The sum in the code block is right: the
 * tangent of 45 degrees is 1, so a weight of 100 gives a thrust of 100.
 */
const LONG = `<h3>How an arch stands</h3>
  <p>Every stone <em>wants</em> to fall, and each is stopped by the next. The last one put in is the
  <strong>keystone</strong>.<sup><a href="#1">1</a></sup></p>
  <ul><li>Build a frame of wood.</li><li>Lay the stones from both sides.<ol><li>left</li><li>right</li></ol></li>
  <li>Take the frame away.</li></ul>
  <blockquote><p>An arch never sleeps.</p></blockquote>
  <p>Write <code>thrust = weight / tan(angle)</code> down:</p><pre>weight 100\nangle   45\nthrust 100</pre>`;

/**
 * In the formulas each backslash is doubled, so that the text itself holds the single one that TeX
 * needs. The inline drawing is encoded because its own double quotes would otherwise end the src
 * attribute.
 */
export const richtextExamples: GalleryExample[] = [
  textExample('A text', LONG),
  textExample(
    'A table',
    `<table><thead><tr><th>Bridge</th><th>Opened</th><th>Span</th><th>Built of</th><th>Crosses</th></tr></thead><tbody>
    <tr><td>Iron Bridge</td><td>1781</td><td>30 m</td><td>Cast iron</td><td>The Severn at Coalbrookdale</td></tr>
    <tr><td>Ponte Dom Luís I</td><td>1886</td><td>172 m</td><td>Wrought iron</td><td>The Douro at Porto</td></tr></tbody></table>`,
  ),
  textExample(
    'Pictures',
    `<p><img src="${MEDIA}arches.svg" alt="A bridge of four arches" width="2000"></p>
    <p><img src="${SITE}/theme/image.php/classic/mod_quiz/1/monologo" width="48" class="vela_image_button_left" alt="">
    A small one stands beside the text, which flows around it and goes on below when there is enough of it to say.</p>
    <div style="padding: 24px; color: #1b1d29; background: url('${MEDIA}arches.svg') center / cover">A picture behind a text</div>
    <p>A drawing that has no size of its own: <img alt="A line" src="data:image/svg+xml,${encodeURIComponent(
      '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 9 2"><path d="M0 1h9" stroke="teal"/></svg>',
    )}"></p>`,
  ),
  textExample(
    'Formulas',
    '<p>The thrust \\(H\\) of an arch of span \\(l\\) and rise \\(f\\) is</p><p>$$H = \\frac{q\\,l^2}{8f}$$</p>',
  ),
  textExample(
    'Video and sound',
    `<video controls width="320" height="180"><source src="${MEDIA}pebble.webm" type="video/webm">
    <track src="${MEDIA}pebble.vtt" kind="subtitles" srclang="en" label="English" default></video>
    <audio controls src="${MEDIA}hum.wav"></audio>`,
  ),
  textExample(
    'Languages',
    `<p>{mlang en}Good morning{mlang}{mlang es}Buenos días{mlang},
    <span lang="en" class="multilang">everybody</span><span lang="es" class="multilang">a todos</span>.</p>`,
  ),
  textExample(
    'Links',
    `<p><a href="${MEDIA}keystone.pdf">A file</a>, <a href="https://school.example/">another site</a>,
    <a href="/course/view.php?id=2">a course</a>, <a href="#1">a footnote</a>,
    <button data-app-url="${SITE}/user/edit.php" data-app-url-confirm="core.areyousure">a page of the site</button></p>
    <p class="button"><a href="${SITE}/">A button</a></p>`,
  ),
  textExample('Cut', LONG, '[maxHeight]="80"'),
  textExample(
    'On one line',
    '<p>A name that is longer than the line has room for,</p><p>with more of it below.</p>',
    '[clean]="true" [singleLine]="true"',
  ),
  textExample(
    'A page of the site',
    `<iframe src="${SITE}/course/view.php?id=2" width="400" height="240"></iframe>
    <p id="1"><small>1. Also called the capstone.</small></p>`,
  ),
  {
    title: 'A frame with its own page',
    template: `<div class="ion-page" style="position: relative; height: 420px; border: 1px solid var(--core-border)">
      <ion-header><ion-toolbar><ion-title><h1>The bridge</h1></ion-title><ion-buttons slot="end"></ion-buttons></ion-toolbar></ion-header>
      <ion-content><core-iframe *ngIf="ready" [src]="url" [showFullscreenOnToolbar]="true"></core-iframe></ion-content>
    </div>`,
    context: class {
      /**
       * A field, because the template is compiled from text and sees the members of its context,
       * not the constants of this module.
       */
      url = `${SITE}/course/view.php?id=3`;
      ready = false;

      constructor() {
        // Shares the login with the texts above, so the frame is not created before the site is
        // there.
        void (loggedIn ??= logIn()).then(() => (this.ready = true));
      }
    },
  },
];
