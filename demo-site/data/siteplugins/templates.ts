// The templates of the plugin for escape rooms. The app compiles them like its own ones.

export const ROOM = `
<div class="escaperoom-door" [class.open]="CONTENT_OTHERDATA.room.isOpen" role="status">
  <ion-icon [name]="CONTENT_OTHERDATA.room.isOpen ? 'fas-door-open' : 'fas-door-closed'" aria-hidden="true"></ion-icon>
  <strong>{{ 'plugin.mod_escaperoom.' + (CONTENT_OTHERDATA.room.isOpen ? 'open' : 'locked') | translate }}</strong>
  <core-format-text [text]="CONTENT_OTHERDATA.room.description" contextLevel="module" [contextInstanceId]="module.id"></core-format-text>
</div>

<ion-list>
  <ion-item-divider><ion-label><h2>{{ 'plugin.mod_escaperoom.clues' | translate }} ({{ countClues(CONTENT_OTHERDATA.room) }})</h2></ion-label></ion-item-divider>
  <ion-item *ngFor="let clue of CONTENT_OTHERDATA.room.clues; let number = index" button detail="true"
      core-site-plugins-new-content method="view_clue" [title]="clue" [args]="{ cmid: module.id, number: number }">
    <ion-label>{{ clue }}</ion-label>
  </ion-item>
</ion-list>

<form *ngIf="!CONTENT_OTHERDATA.room.isOpen" name="escaperoom-code" class="ion-padding" (submit)="$event.preventDefault()">
  <ion-input name="code" inputmode="numeric" fill="outline" labelPlacement="stacked" autocomplete="off"
      [label]="'plugin.mod_escaperoom.code' | translate"></ion-input>
  <ion-button expand="block" core-site-plugins-call-ws name="mod_escaperoom_try_code" [params]="{ cmid: module.id }" form="escaperoom-code"
      [preSets]="{ getFromCache: false, saveToCache: false, emergencyCache: false }" refreshOnSuccess="true" (onSuccess)="tell($event)">
    {{ 'plugin.mod_escaperoom.trycode' | translate }}
  </ion-button>
</form>

<p class="ion-padding">{{ 'plugin.mod_escaperoom.escaped' | translate: { $a: CONTENT_OTHERDATA.room.escapers } }}</p>

<section class="ion-padding">
  <h2>{{ 'plugin.mod_escaperoom.wall' | translate }}</h2>
  <p *ngFor="let text of CONTENT_OTHERDATA.room.wall">{{ text }}</p>
  <p *ngIf="waiting" role="status">{{ waiting }} ({{ 'core.notsent' | translate }})</p>
  <form *ngIf="!waiting" (submit)="$event.preventDefault(); write(line.value)">
    <ion-input #line fill="outline" labelPlacement="stacked" [label]="'plugin.mod_escaperoom.line' | translate"></ion-input>
    <ion-button expand="block" fill="outline" type="submit">{{ 'plugin.mod_escaperoom.write' | translate }}</ion-button>
  </form>
</section>`;

/** A script that runs with the page as `this`. The services of the app are properties of the page. */
export const ROOM_SCRIPT = `
const page = this;
this.tell = function(answer) {
  page.CoreDomUtilsProvider.showToast(answer.message, false, 3000);
};

const site = this.CoreSitesProvider.getCurrentSite();
const key = 'mod_escaperoom_wall_' + this.module.id;
this.write = async function(text) {
  if (!text || page.waiting) return; // another text would take the place of the one that waits
  page.waiting = text;
  await site.setLocalSiteConfig(key, text); // done first, as the system may end the app at any moment
  await page.send();
};
const sendWaiting = async function() {
  const text = page.waiting = await site.getLocalSiteConfig(key, '');
  if (!text) return;
  try {
    await site.write('mod_escaperoom_write', { cmid: page.module.id, text: text });
  } catch (error) {
    // the site can't be reached, so the text is sent later
    if (!page.CoreUtilsProvider.isWebServiceError(error)) return;
    page.CoreDomUtilsProvider.showErrorModal(error); // the site has refused the text
  }
  await site.deleteSiteConfig(key);
  page.waiting = '';
  await page.refreshContent(false);
};
// one call after the other, as two at once would send the text twice
let sending = Promise.resolve();
this.send = function() {
  return sending = sending.then(sendWaiting, sendWaiting);
};
// sends when the connection comes back, and every hour
this.CoreCronDelegate.register({ name: key, execute: this.send });
void this.send();`;

/**
 * The text goes through core-format-text because clues contain markup, such as the bold digits in
 * the lamp room, which plain interpolation would show as tags. It needs one clue object with a
 * text, whereas the list in ROOM treats its clues as plain titles and passes view_clue a position
 * that starts at 0: 'The lamp' is number 1.
 */
export const CLUE =
  '<div class="ion-padding escaperoom-clue"><core-format-text [text]="CONTENT_OTHERDATA.clue.text"></core-format-text></div>';

/**
 * Needs flat entries with cmid, courseid, name and course, where course is text to display. The
 * pairs that roomsFor returns hold whole course and module objects, so they have to be reduced to
 * this shape first. For a user without rooms, the list must be an empty array and not be left out:
 * the last line reads its length to decide whether to show the empty box.
 */
export const LIST = `
<ion-list>
  <ion-item *ngFor="let room of CONTENT_OTHERDATA.rooms" button detail="true" (click)="CoreCourseHelperProvider.navigateToModule(room.cmid, { courseId: room.courseid })">
    <ion-icon slot="start" name="fas-key" aria-hidden="true"></ion-icon>
    <ion-label><h2>{{ room.name }}</h2><p>{{ room.course }}</p></ion-label>
  </ion-item>
</ion-list>
<core-empty-box *ngIf="!CONTENT_OTHERDATA.rooms.length" icon="fas-key" [message]="'core.noresults' | translate"></core-empty-box>`;

/**
 * The numbers of the ordered list come from the order of people alone, so the data has to arrive
 * sorted. escapersOf provides that order, as a Set keeps the place of a name that is added again:
 * if mei, student and then mei enter the code, mei stays first and student second. A room that
 * nobody has left needs an empty people array, since its length is read in both branches.
 */
export const RANKING = `
<div class="ion-padding limited-width">
  <section *ngFor="let room of CONTENT_OTHERDATA.rooms">
    <h2>{{ room.name }}</h2>
    <ol *ngIf="room.people.length"><li *ngFor="let person of room.people">{{ person }}</li></ol>
    <p *ngIf="!room.people.length">{{ 'plugin.mod_escaperoom.nobody' | translate }}</p>
  </section>
</div>`;

/**
 * Here each entry of rooms is a string that is shown as it is, unlike in LIST and RANKING, where
 * the entries under the same key are objects. An object would appear as '[object Object]'. The
 * message for an empty array is the one that RANKING shows for a room without people, so a new
 * wording has to suit both places.
 */
export const PERSON = `
<ion-list><ion-item *ngFor="let room of CONTENT_OTHERDATA.rooms"><ion-label>{{ room }}</ion-label></ion-item></ion-list>
<core-empty-box *ngIf="!CONTENT_OTHERDATA.rooms.length" icon="fas-key" [message]="'plugin.mod_escaperoom.nobody' | translate"></core-empty-box>`;

/**
 * The toggle reads and writes the property hints of the component that the template is compiled
 * for. As long as that is undefined, the toggle is off. The template itself stores nothing, so a
 * value that should outlast the component has to be saved elsewhere. Inside a form element,
 * ngModel would also need a name, or Angular would throw an error.
 */
export const SETTINGS = `
<ion-item lines="none">
  <ion-toggle [(ngModel)]="hints">{{ 'plugin.mod_escaperoom.showhints' | translate }}</ion-toggle>
</ion-item>
<p class="ion-padding-horizontal">{{ 'plugin.mod_escaperoom.onlyyou' | translate }}</p>`;

/**
 * isSolved is undefined at first, which shows the button and hides the answer. A click sets it on
 * the component without a call to the site, so a new instance starts unsolved again. The riddle
 * comes with the data, but its answer is fixed in this template: whoever changes one has to change
 * the other.
 */
export const RIDDLE = `
<div class="ion-padding">
  <p>{{ CONTENT_OTHERDATA.riddle }}</p>
  <ion-button fill="outline" size="small" *ngIf="!isSolved" (click)="isSolved = true">{{ 'plugin.mod_escaperoom.answer' | translate }}</ion-button>
  <p *ngIf="isSolved"><strong>Footsteps.</strong></p>
</div>`;

/** The contents of a course as a list of stops. The app provides the sections. */
export const TRAIL = `
<ol class="escaperoom-trail">
  <li *ngFor="let section of sections">
    <ng-container *ngIf="section.id > 0">
      <h2>{{ section.name }}</h2>
      <core-format-text *ngIf="section.summary" [text]="section.summary" contextLevel="course" [contextInstanceId]="course.id"></core-format-text>
      <core-course-module *ngFor="let module of section.modules" [module]="module" [section]="section"
          (completionChanged)="completionChanged.emit($event)"></core-course-module>
    </ng-container>
  </li>
</ol>`;

/**
 * The class names have to match those in ROOM, CLUE and TRAIL. ROOM adds the class open while
 * isOpen is true; the rule for both classes is more specific than the one for the door alone, so
 * it wins wherever it stands. It sets the text colour along with the background to keep the text
 * readable. The colours are variables and so follow the theme of the app. The dotted line of the
 * trail is at the inline start, which is the right side in languages written from right to left.
 */
export const STYLES = `
.escaperoom-door { margin: 16px; padding: 24px; border-radius: 16px; text-align: center; background: var(--core-surface); }
.escaperoom-door ion-icon { font-size: 48px; }
.escaperoom-door strong { display: block; font-size: 1.25rem; margin-block: 8px; }
.escaperoom-door.open { background: var(--ion-color-success); color: var(--ion-color-success-contrast); }
.escaperoom-clue { font-size: 1.125rem; }
.escaperoom-trail { list-style: none; margin: 16px; padding: 0 0 0 20px; border-inline-start: 3px dotted var(--ion-color-primary); }
`;
