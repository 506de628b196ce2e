/*
 * Renders a text with a content frame through core-format-text and expects a player where the
 * frame was. The handler is registered and a login event is triggered before the text is shown.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { CoreFilterDelegate } from '@/core/features/filter/services/filter-delegate';
import { CORE_H5P_SCHEMA } from '@/core/features/h5p/services/database';
import { CoreEvents } from '@/core/singletons/events';
import { useLoggedInSite } from '@/testing/demo-site';
import { showTemplate } from '@/testing/templates';
import { AddonFilterDisplayH5PHandler, AddonFilterDisplayH5PHandlerService } from './services/handlers/displayh5p';

it('puts a player in the place of a content within a text', async () => {
  const { site } = await useLoggedInSite('aino', { schemas: [CORE_H5P_SCHEMA] });
  TestBed.inject(AddonFilterDisplayH5PHandlerService);
  CoreFilterDelegate.registerHandler(AddonFilterDisplayH5PHandler);
  CoreEvents.trigger(CoreEvents.LOGIN, {}, site.getId());
  const text = `<p>Try:</p><iframe class="h5p-iframe" src="${site.getURL()}/h5p/embed.php?url=x.h5p"></iframe>`;
  const { nativeElement } = showTemplate(
    '<core-format-text contextLevel="module" [contextInstanceId]="9400" [courseId]="90" [text]="text"></core-format-text>',
    class {
      /**
       * In a field's initial value, the name on the right means the constant of the test and not
       * the field itself.
       */
      text = text;
    },
  );
  // The handler imports the player only when it finds a placeholder, so the player appears some
  // time after the first rendering.
  await vi.waitFor(() =>
    expect((nativeElement as HTMLElement).querySelector('core-h5p-player .core-h5p-placeholder')).toBeTruthy(),
  );
});
