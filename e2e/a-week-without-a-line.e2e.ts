/*
 * Two long runs of the app in which somebody loads what they need, works on many activities
 * without a connection, and then connects again. Camper bundles the taps, fields and checks that
 * both tests use on one page. The demo site collects the calls it gets in site.received; each test
 * empties that list after going offline, and arrivesOnce compares it with the expected changes at
 * the end. The order is fixed: downloads and waitForStoredApp come before setOffline(true), and
 * arrivesOnce is the step that goes online.
 */
import type { BrowserContext, Page } from '@playwright/test';
import type { DemoSite } from '../demo-site/site';
import { patience } from './slow';
import { logIn, openPractice, skipTours, waitForRest, waitForStoredApp } from './steps';
import { expect, test } from './test';

/** The app as it is used by a student who is on a trip without a connection. */
class Camper {
  constructor(readonly page: Page) {}

  /**
   * Ionic leaves earlier pages in the document, so a name can match several times; the last
   * visible match is taken. The exact name keeps 'Submit' apart from 'Submit all and finish'. As
   * an arrow function, it still knows its Camper when addEvent and arrivesOnce take it out by
   * destructuring.
   */
  readonly button = (name: string) =>
    this.page.locator('ion-app').getByRole('button', { name, exact: true }).filter({ visible: true }).last();
  readonly field = (name: string) => this.page.getByRole('textbox', { name }).filter({ visible: true }).last();
  /** Opens an entry of a list by its title. */
  readonly open = (name: string) => this.page.getByText(name, { exact: true }).filter({ visible: true }).last().tap();
  /**
   * Matches a part of the text, so 'not been sent yet' is found within a longer sentence. The
   * check is repeated until it holds or its time is up.
   */
  readonly sees = (text: string) => expect(this.page.getByText(text).filter({ visible: true }).last()).toBeVisible();
  readonly write = (text: string) =>
    this.page.locator('core-rich-text-editor:visible [contenteditable=true]').last().fill(text);

  async back(): Promise<void> {
    await this.page.locator('ion-back-button:visible').last().tap();
    // the title of the old page may be the same as the text that the test is going to tap next
    await waitForRest(this.page);
  }

  async openCourse(): Promise<void> {
    await this.page.getByRole('tab', { name: 'My courses' }).tap();
    await this.page.locator('page-core-courses-my').getByRole('button', { name: 'A week at the river' }).tap();
  }

  /** Opens the section for one of the days. */
  async turnTo(day: string): Promise<void> {
    await this.button('Course index').tap();
    await this.page.locator('ion-modal').getByRole('button', { name: day, exact: true }).tap();
    // The next tap could otherwise hit the dialog while it is still closing.
    await expect(this.page.locator('ion-modal')).toHaveCount(0);
  }

  async attach(name: string): Promise<void> {
    // Starts to listen before the taps, as the event would be missed if the chooser opened first.
    // It is awaited only after them.
    const choosing = this.page.waitForEvent('filechooser');
    await this.button('Add file').tap();
    await this.button('File').tap();
    const chooser = await choosing;
    await chooser.setFiles({
      name,
      mimeType: 'image/svg+xml',
      buffer: Buffer.from('<svg xmlns="http://www.w3.org/2000/svg"/>'),
    });
  }

  /** Simulates an empty battery: ends the app and starts it again. */
  async killAndStart(context: BrowserContext, url: string): Promise<Camper> {
    // Only the page is closed. The context stays, with the storage of the app and its offline
    // state, so the new page has to start from stored files and find the unsent changes there. The
    // caller must go on with the returned Camper, as the page of the old one is gone.
    await this.page.close();
    const page = await context.newPage();
    await skipTours(page);
    await page.goto(url);
    const camper = new Camper(page);
    await camper.openCourse();
    return camper;
  }
}

/**
 * Expects the calendar to be open. With a course, the second select of the form is set to it;
 * without one, the selects stay as they are. The date is not changed either, so the event is
 * looked for under today.
 */
async function addEvent({ button, field, page, sees }: Camper, name: string, course?: string): Promise<void> {
  await button('New event').tap();
  if (course) {
    await page.locator('page-addon-calendar-edit-event ion-select').nth(1).tap();
    await page.locator('ion-action-sheet').getByText(course, { exact: true }).tap();
    await expect(page.locator('ion-action-sheet')).toHaveCount(0);
  }
  // filled in last, as the buttons below a form disappear while the page is being scrolled
  await field('Event title').fill(name);
  await button('Save').tap();
  await page.locator('addon-calendar-calendar .today').last().tap();
  await sees(name);
}

/**
 * Goes online again. Checks that the site gets each change exactly once, with its text, and that nothing is left on the
 * device.
 */
async function arrivesOnce(
  camper: Camper,
  context: BrowserContext,
  { url, site }: { url: string; site: DemoSite },
  changes: Record<string, string[]>,
): Promise<void> {
  const { page, button } = camper;
  // A function and not a list, as site.received grows while the app synchronises. Calls with names
  // that are not in the expected changes are left out.
  const arrived = () => site.received.filter(({ name }) => Object.hasOwn(changes, name));
  expect(arrived()).toEqual([]);
  await context.setOffline(false);
  await page.goto(url);
  // twice, to check that nothing is sent a second time
  for (let time = 0; time < 2; time++) {
    await page.locator('core-user-menu-button:visible').first().tap();
    await camper.open('Preferences');
    await button('Synchronise now').tap();
    await expect(button('Synchronise now')).toBeEnabled();
    await camper.back();
  }
  // One name for each expected text: ['71', '64'] for mod_assign_submit_grading_form gives this
  // name twice, so exactly two such calls have to arrive.
  const expected = Object.entries(changes).flatMap(([name, texts]) => texts.map(() => name));
  // Polls, as a call may still be on its way when the button is enabled again. Both lists are
  // sorted, so the order of arrival doesn't count, but a missing or doubled call makes them
  // differ.
  await expect
    .poll(() =>
      arrived()
        .map(({ name }) => name)
        .sort(),
    )
    .toEqual(expected.sort());
  for (const [name, texts] of Object.entries(changes)) {
    // As JSON, a text can be found at any depth of the parameters. Quotes and line breaks are
    // escaped there, so the expected texts should do without them.
    const sent = arrived()
      .filter((call) => call.name === name)
      .map(({ params }) => JSON.stringify(params));
    for (const text of texts) expect(sent, name).toContainEqual(expect.stringContaining(text));
  }
}

test('a week without a line: all that a student does arrives on the site, and once', async ({
  page,
  context,
  server: { url, site },
  server,
}) => {
  test.setTimeout(600_000 * patience);
  await logIn(page, server, 'noa');
  let noa = new Camper(page);

  // The evening before the trip: downloads both courses.
  await page.getByText('A week at the river').first().waitFor(); // waits for the dashboard
  // The conversation and the calendar are opened once with a connection, as both are used again
  // without one. The pattern allows for more text after the name of the tab.
  await page.getByRole('tab', { name: /^Messages/ }).tap();
  await noa.open("Keira O'Brien");
  await noa.field('Write a message').waitFor(); // the list has the last message, too
  await noa.back();
  await page.goto(`${url}/main/calendar/index`);
  await expect(noa.button('New event')).toBeVisible();
  await page.getByRole('tab', { name: 'My courses' }).tap();
  await noa.button('Download all courses').tap();
  await noa.button('OK').tap();
  await expect(noa.button('Refresh downloads')).toBeVisible({ timeout: 120_000 * patience });
  // Without the stored files of the app, the restarts in killAndStart could not load anything
  // offline.
  await waitForStoredApp(page);
  await context.setOffline(true);
  // the calls for downloading the courses are not part of the check
  site.received.length = 0;
  await noa.openCourse();

  await noa.turnTo('Monday');
  await noa.open('The camp, drawn and told');
  await noa.button('Add submission').tap();
  await noa.write('Four tents and a river.');
  await noa.attach('camp.svg');
  await noa.button('Save').tap();
  await noa.button('OK').tap(); // confirms the size of the file
  await noa.sees('Not sent yet');
  await noa.back();

  await noa.open('Around the fire');
  await noa.open('Who sings?');
  await noa.button('Reply').tap();
  await noa.write('I do, but quietly.');
  await noa.button('Post to forum').tap();
  await noa.sees('Not sent yet');
  await noa.back();
  await noa.back();

  await noa.open('What floats?');
  // downloading the quiz has started the attempt already
  await noa.button('Continue your attempt').tap();
  await noa.page.getByRole('textbox').first().fill('bottom');
  await noa.button('Next').tap();
  await expect(noa.button('Previous')).toBeVisible();
  // Ends the app between two pages of the quiz. The attempt must go on where it stopped: the steps
  // after the restart answer one more page and then find Submit instead of Next.
  noa = await noa.killAndStart(context, url);
  await noa.open('What floats?');
  await noa.button('Continue your attempt').tap();
  await noa.page.getByRole('textbox').first().fill('keystone');
  await noa.button('Submit').tap();
  await noa.button('Submit all and finish').tap();
  await noa.button('OK').tap();
  await noa.sees('Finished, but not synchronised yet');
  await noa.back();

  await noa.turnTo('Tuesday');
  await noa.open('Reading the water');
  await noa.button('Start').tap();
  await noa.button('Next').tap();
  await noa.page.getByRole('radio', { name: 'It is pulled' }).tap();
  // Each round first submits the answer of the page before, then fills in the next one: the radio
  // button goes off before 'steel' is typed, and 'steel' before '12'. The '12' itself is submitted
  // after the loop.
  for (const answer of ['steel', '12']) {
    await noa.button('Submit').tap();
    await noa.button('Continue').tap();
    await noa.field('Your answer').fill(answer);
  }
  await noa.button('Submit').tap();
  await noa.button('Continue').tap();
  await noa.sees('You have finished offline.');
  await noa.back();
  await noa.back();

  await noa.open('Who cooks on Friday?');
  await noa.page.getByRole('radio', { name: 'Whoever is late' }).tap();
  await noa.button('Save my choice').tap();
  await noa.sees('not been sent yet');
  await noa.back();

  await noa.open('How you learn out here');
  // not possible before all required questions are answered
  await expect(noa.button('Submit')).toBeDisabled();
  // all() doesn't wait for elements; the check of the Submit button above shows that the form has
  // been drawn.
  for (const select of await noa.page.locator('addon-mod-survey-index ion-select').all()) {
    await select.tap();
    await noa.page.locator('ion-action-sheet button:not([disabled])').nth(1).tap();
    await expect(noa.page.locator('ion-action-sheet')).toHaveCount(0);
  }
  await noa.button('Submit').tap();
  await noa.button('OK').tap();
  await noa.sees('not been sent yet');
  await noa.back();

  await noa.open('What is missing in the tent?');
  await noa.button('Answer the questions').tap();
  await noa.page.getByRole('textbox').last().fill('A door.');
  await noa.button('Submit').tap();
  await noa.sees('Your answers are saved on this device');
  await noa.button('Continue').tap();
  await noa.back();

  await noa.turnTo('Wednesday');
  await noa.open('Birds that we have seen');
  await noa.button('Show the entry').tap();
  await noa.button('Comments (0)').tap();
  await noa.field('Add a comment…').fill('Blue as the tent.');
  await noa.button('Send').tap();
  await noa.sees('not been sent yet');
  await noa.back();
  await noa.back();
  await noa.button('Add an entry').tap();
  await noa.field('Bird').fill('Dipper');
  await noa.button('Save').tap();
  await noa.sees('Dipper');
  await noa.back();

  await noa.open('Words for water');
  await noa.button('Add an entry').tap();
  await noa.field('Concept').fill('Eddy');
  await noa.write('Where the river thinks twice.');
  await noa.button('Save').tap();
  await noa.sees('Not sent yet');
  await noa.back();

  await noa.open('The logbook');
  await noa.open('The first night');
  await noa.write('Nobody slept.');
  await noa.button('Save').tap();
  await noa.sees('not been sent yet');
  // Restarts right after saving, so the text for the wiki has to survive on the device until the
  // end. No step back is needed, as killAndStart opens the course itself.
  noa = await noa.killAndStart(context, url);

  await noa.turnTo('Thursday');
  await noa.open('A raft on paper');
  await noa.button('Add submission').tap();
  await noa.field('Title').fill('Six bottles');
  await noa.write('Six bottles and a plank.');
  await noa.button('Save').tap();
  await noa.sees('Not sent yet');
  await noa.back();

  await noa.open('Three knots');
  await noa.button('Enter').tap();
  // The content sits two frames deep, in a frame within the player's own.
  const knots = noa.page.frameLocator('#scorm_object').frameLocator('iframe');
  // These three answers lead to the score of 100 that is checked below, and '100' is also expected
  // in the tracks that the site gets.
  for (const answer of ['The lower one', 'Lean', 'You do']) {
    const option = knots.getByRole('button', { name: answer });
    await option.waitFor();
    await waitForRest(noa.page);
    await option.tap();
  }
  await expect(knots.getByText('Your score: 100')).toBeVisible();
  await noa.back();
  await noa.back();

  await noa.open('Skip a stone');
  const stone = noa.page
    .locator('core-h5p-iframe:visible')
    .last()
    .frameLocator('iframe')
    .frameLocator('iframe')
    .frameLocator('iframe')
    .getByRole('button', { name: 'Taps' });
  // The counter is read before each tap, so a lost tap is noticed in the next round. No round
  // follows the third tap; the statement with 'completed' that arrivesOnce expects comes at the
  // end of the test.
  for (const count of [0, 1, 2]) {
    await expect(stone).toHaveText(`Taps: ${count}`);
    await waitForRest(noa.page);
    await stone.tap();
  }
  await noa.back();
  await noa.button('Mark How to leave a camp as done').tap();
  await expect(noa.page.getByRole('button', { name: 'How to leave a camp is marked as done' })).toBeVisible();
  await noa.back();

  await noa.page.getByRole('tab', { name: /^Messages/ }).tap();
  await noa.open("Keira O'Brien");
  await noa.field('Write a message').fill('I forgot the tent.');
  await noa.button('Send').tap();
  await expect(noa.page.getByLabel('Not sent yet')).toBeVisible();
  await noa.back();

  await noa.page.goto(`${url}/main/calendar/index`);
  await addEvent(noa, 'Find the tent');
  // Each key is the name of a call, and each text must occur in the parameters of one. Calls that
  // are not listed are ignored, so a new kind of change in this test needs its own entry.
  await arrivesOnce(
    noa,
    context,
    { url, site },
    {
      core_calendar_submit_create_update_form: ['Find'],
      core_comment_add_comments: ['Blue as the tent.'],
      core_completion_update_activity_completion_status_manually: ['9513'],
      core_message_send_messages_to_conversation: ['I forgot the tent.'],
      core_xapi_statement_post: ['completed'],
      mod_assign_save_submission: ['Four tents'],
      mod_choice_submit_choice_response: ['105042'],
      mod_data_add_entry: ['Dipper'],
      mod_feedback_process_page: ['A door.'],
      mod_forum_add_discussion_post: ['quietly'],
      mod_glossary_add_entry: ['Eddy'],
      mod_lesson_finish_attempt: ['10503'],
      mod_quiz_process_attempt: ['keystone'],
      mod_scorm_insert_scorm_tracks: ['100'],
      mod_survey_submit_answers: ['10505'],
      mod_wiki_new_page: ['Nobody slept.'],
      mod_workshop_add_submission: ['Six bottles'],
    },
  );
});

test('a teacher’s day on the train: grades with comments, a note and a date arrive, and once', async ({
  page,
  context,
  server: { url, site },
  server,
}) => {
  test.setTimeout(400_000 * patience);
  await logIn(page, server, 'teacher');
  const tomas = new Camper(page);
  // Expects an open course. Runs once with a connection, so that the pages have been loaded
  // before, and once without.
  const openNotes = async (): Promise<void> => {
    await page.getByRole('tab', { name: 'Participants' }).tap();
    await tomas.button("Keira O'Brien").tap();
    await tomas.button('Notes').tap();
  };

  // back at the station, with a connection
  await page.getByRole('tab', { name: 'Dashboard' }).first().waitFor();
  await page.goto(`${url}/main/calendar/index`);
  await expect(tomas.button('New event')).toBeVisible();
  await tomas.openCourse();
  await openNotes();
  await tomas.sees('Add a note');
  for (let step = 0; step < 3; step++) await tomas.back();
  await openPractice(page, 'Assignments');
  await tomas.open('The essay of the class');
  await tomas.button('Information').tap();
  await tomas.button('Download').tap();
  await tomas.button('Close').tap();
  await tomas.back();
  const row = page.locator('core-course-module').filter({ hasText: 'The essay of the class' });
  await expect(row.getByRole('img', { name: 'Downloaded' })).toBeVisible();
  await waitForStoredApp(page);
  await context.setOffline(true);
  // the calls for downloading the courses are not part of the check
  site.received.length = 0;

  await tomas.open('The essay of the class');
  await page.locator('addon-mod-assign-index').getByText('Submitted', { exact: true }).tap();
  for (const [name, grade] of [
    ["Chiara D'Amico", '71'],
    ['Dmitri Orlov', '64'],
  ]) {
    await tomas.open(name);
    await page.getByRole('tab', { name: 'Grade', exact: true }).filter({ visible: true }).tap();
    await tomas.field('Grade out of 100').fill(grade);
    await tomas.button('Edit').tap();
    await tomas.write(`It stands, ${name}.`);
    // The dialog has a Done button of its own. It must have closed before the button of the form
    // is tapped, as both have the same name.
    await page.locator('ion-modal').getByRole('button', { name: 'Done' }).tap();
    await expect(page.locator('ion-modal')).toHaveCount(0);
    await tomas.button('Done').tap();
    await expect(page.locator('page-addon-mod-assign-submission-list').getByText(name)).toBeVisible();
  }
  await tomas.back();
  await tomas.back();
  await tomas.back();

  await tomas.openCourse();
  await openNotes();
  await tomas.button('Add a note').tap();
  await page.locator('ion-modal').getByRole('textbox', { name: 'Note' }).fill('Sings at the fire.');
  // Searched within the dialog, as the button that opened it has the same name.
  await page.locator('ion-modal').getByRole('button', { name: 'Add a note' }).tap();
  await tomas.sees('Not sent yet');

  await page.goto(`${url}/main/calendar/index`);
  await addEvent(tomas, 'Count the tents', 'A week at the river');
  await arrivesOnce(
    tomas,
    context,
    { url, site },
    {
      core_calendar_submit_create_update_form: ['Count'],
      core_notes_create_notes: ['Sings'],
      mod_assign_submit_grading_form: ['71', '64'],
    },
  );
});
