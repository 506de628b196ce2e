import { updateStored } from '@/core/classes/site/invalidate';

interface Processor {
  name: string;
  locked: boolean;
  enabled?: boolean;
  loggedin?: { checked: boolean };
  loggedoff?: { checked: boolean };
}

interface Answer {
  preferences?: { components: { notifications: { preferencekey: string; processors: Processor[] }[] }[] };
}

/**
 * Puts the ways on which a notification is to come into the stored preferences. A site takes all of them at once, so a
 * page that begins with older ones would send these with the next choice.
 *
 * @param state What the ways are for: "enabled", and on older sites "loggedin" or "loggedoff".
 * @param names The chosen ways, separated by commas.
 */
export const storeChoice = (cacheKey: string, preferenceKey: string, state: string, names: string): Promise<void> =>
  updateStored<Answer>(cacheKey, ({ preferences }) => {
    const notifications = preferences?.components.flatMap((component) => component.notifications) ?? [];
    const processors = notifications
      .filter(({ preferencekey }) => preferencekey === preferenceKey)
      .flatMap((notification) => notification.processors);
    for (const processor of processors.filter(({ locked }) => !locked)) {
      const isOn = names.split(',').includes(processor.name);
      const old = state === 'enabled' ? undefined : processor[state as 'loggedin' | 'loggedoff'];
      if (old) old.checked = isOn;
      else processor.enabled = isOn;
    }
  });
