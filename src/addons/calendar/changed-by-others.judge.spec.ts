/*
 * Plays random edits of calendar events by the user and by somebody else, and tracks which names
 * each event may end up with. The start submits a single event and a repeating one, then ties
 * every matching site event to a piece of played work. User edits go through the real edit page,
 * while edits by others are written straight into the site's state. Both add to the same name
 * histories, which decide whether a refusal had a reason.
 */
import { TestBed } from '@angular/core/testing';
import { vi } from 'vitest';
import { events as siteEvents, type SiteEvent } from '../../../demo-site/data/events';
import { REMINDERS_SITE_SCHEMA } from '@/core/features/reminders/services/reminders/schema';
import { CoreRefusedWorkProvider } from '@/core/services/refused-work';
import { judge } from '@/testing/judge';
import type { PlayedWork } from '@/testing/play';
import { newEventForm, toFormData } from './classes/event-form';
import { AddonCalendarEditEventPage } from './pages/edit-event/edit-event';
import { AddonCalendar } from './services/calendar';
import { ADDON_CALENDAR_OFFLINE_SCHEMA, ADDON_CALENDAR_SCHEMA } from './services/database';
import { AddonCalendarSyncCronHandler } from './services/handlers/sync-cron';

const DAY = 24 * 3600 * 1000;

/** Tells the same name in two events apart. */
const describe = ({ id }: SiteEvent, name: string): string => `${id}: ${name}`;

interface PlayedEvent {
  /**
   * The object from the site's state itself, not a copy, so its name is the current one and
   * changes by others are written into it.
   */
  onSite: SiteEvent;
  work: PlayedWork;
  /** All names that it may have had, oldest first. */
  names: string[];
}

judge('events have the names that were saved last, by whomever, and nobody hears of a refusal without a reason', {
  username: 'teacher',
  schemas: [ADDON_CALENDAR_SCHEMA, ADDON_CALENDAR_OFFLINE_SCHEMA, REMINDERS_SITE_SCHEMA],
  syncs: [AddonCalendarSyncCronHandler],
  seeds: [1, 2],
  async begin(play) {
    const all = play.demoSite.state(siteEvents);
    const events: PlayedEvent[] = [];
    const byOthers = new Set<string>();
    for (const repeats of [1, 3]) {
      const form = {
        ...newEventForm(Date.now() + DAY),
        name: 'First',
        eventtype: 'user',
        repeat: repeats > 1,
        repeats,
      };
      const { event } = await AddonCalendar.submitEvent(undefined, toFormData(form));
      // A repeating event brings in its whole series through repeatid; the single one is matched
      // by id alone.
      for (const onSite of all.filter(
        ({ id, repeatid }) => id === event.id || (repeats > 1 && repeatid === event.id),
      )) {
        await AddonCalendar.getEventById(onSite.id);
        events.push({ onSite, work: play.add(describe(onSite, onSite.name)), names: [onSite.name] });
      }
    }
    /** The events that are changed with this one. */
    const changedWith = ({ onSite }: PlayedEvent, isForAll: boolean): PlayedEvent[] =>
      events.filter((event) =>
        isForAll && onSite.repeatid ? event.onSite.repeatid === onSite.repeatid : event.onSite === onSite,
      );

    /** Whoever is refused has to have been overtaken by somebody else. His events then have what they had before. */
    const refuse = (name: string): void => {
      play.log(`  refused: ${name}`);
      const meant = events.filter(({ names }) => names.includes(name));
      // One overtaken event is enough to justify the refusal of a save that covered a whole
      // series.
      if (!meant.some(({ names }) => names.slice(names.indexOf(name)).some((later) => byOthers.has(later))))
        play.fail(`refuses "${name}" without a reason`);
      // Only events still expected to take the refused name are widened. With names First, A, B
      // and B refused, all three become acceptable; an event already overtaken keeps just the
      // other person's name.
      for (const { onSite, work, names } of meant)
        if (work.accepted.includes(describe(onSite, name)))
          work.accepted = names.slice(0, names.indexOf(name) + 1).map((earlier) => describe(onSite, earlier));
    };
    return {
      start() {
        // Replaces the real method, so a refusal is only checked here; the first element of the
        // second argument is taken as the event name.
        vi.spyOn(TestBed.inject(CoreRefusedWorkProvider), 'keep').mockImplementation(async (_, [name]) =>
          refuse(String(name)),
        );
      },
      onSite: () => events.map(({ onSite }) => describe(onSite, onSite.name)),
      acts: {
        async change() {
          const event = play.pickFrom(events);
          const page = play.open(AddonCalendarEditEventPage, {}, { eventId: event.onSite.id });
          await page.ngOnInit();
          await play.settle();
          if (page.error) return false;
          const { form } = page;
          form.name = play.write();
          form.repeateditall = play.pick(2);
          const changed = changedWith(event, !!form.repeateditall);
          // Names are recorded before submitting, so that a refusal arriving during the save finds
          // its events.
          for (const { names } of changed) names.push(form.name);
          // Nests one save per changed event around a single submit: for three events, the third
          // one's callback submits the page and its result passes back through the other two.
          const save = ([first, ...others]: PlayedEvent[]): Promise<boolean> =>
            play.save(first.work, describe(first.onSite, form.name), async () => {
              if (others.length) return save(others);
              await page.submit();
              return play.visited.includes('back');
            });
          await save(changed);
          play.close(page);
          return true;
        },
        async 'somebody else changes'() {
          const name = play.write();
          byOthers.add(name);
          for (const { onSite, work, names } of changedWith(play.pickFrom(events), !play.pick(3))) {
            play.log(`  event ${onSite.id}: "${name}" in place of "${onSite.name}"`);
            Object.assign(onSite, { name, timemodified: Math.floor(Date.now() / 1000) });
            // Replaces the accepted names rather than adding to them, because the site already
            // holds this one.
            work.accepted = [describe(onSite, name)];
            names.push(name);
          }
        },
      },
    };
  },
});
