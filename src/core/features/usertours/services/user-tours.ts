import { ApplicationRef, createComponent, inject, Injectable } from '@angular/core';
import { filter, firstValueFrom, race, Subject, take } from 'rxjs';
import { asyncInstance } from '@/core/classes/async-instance';
import { CoreDatabaseTableProxy } from '@/core/classes/database/database-table-proxy';
import type { CoreAppSchema } from '@/core/classes/database/schema';
import { CoreDatabaseCachingStrategy } from '@/core/classes/database/types';
import { CoreQueueRunner } from '@/core/classes/queue-runner';
import { CoreApp, CoreAppProvider } from '@/core/services/app';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy, Zone } from '@/core/singletons';
import { CoreDom } from '@/core/singletons/dom';
import { waitForFreeMoment } from '@/core/singletons/free-moment';
import { CoreLogger } from '@/core/singletons/logger';
import type { CoreUserToursUserTourComponent } from '../components/user-tour/user-tour';
import type { CoreUserTourHandle, CoreUserTourRequest } from '../types';

const TABLE_NAME = 'user_tours';

interface UserTourRecord {
  id: string;
  /** When the user has closed the tour, in milliseconds. */
  acknowledged: number;
}

const SCHEMA: CoreAppSchema = {
  name: 'CoreUserToursService',
  version: 1,
  tables: [
    {
      name: TABLE_NAME,
      columns: [
        { name: 'id', type: 'TEXT', primaryKey: true },
        { name: 'acknowledged', type: 'INTEGER', notNull: true },
      ],
    },
  ],
};

/** Shows explanations of elements. Each user sees each of them only once. */
@Injectable({ providedIn: 'root' })
export class CoreUserToursService {
  private readonly application = inject(ApplicationRef);
  private readonly logger = CoreLogger.getInstance('CoreUserToursService');
  private readonly table = asyncInstance(() => this.openTable());
  private readonly acknowledgements = new Subject<string>();
  /** Only one tour is shown at a time. The others wait in the order in which they were requested. */
  private readonly screen = new CoreQueueRunner(1);
  private shown?: CoreUserToursUserTourComponent;

  async initializeDatabase(): Promise<void> {
    await this.table.getInstance();
  }

  /** Whether tours are disabled, as they would disturb automated tests. */
  isDisabled(): boolean {
    return CoreAppProvider.isAutomated();
  }

  /** Shows a tour when its turn has come, if the user has not seen it yet. Answers nothing when it isn't shown. */
  async showIfPending(tour: CoreUserTourRequest): Promise<CoreUserTourHandle | undefined> {
    if (!(await this.isPending(tour.id))) return undefined;

    const canceled = new AbortController();
    this.present(tour, canceled.signal).catch((error: unknown) =>
      this.logger.error(`Error showing the tour ${tour.id}`, error),
    );
    return { cancel: () => canceled.abort() };
  }

  /** Closes the tour that is shown. It isn't shown again. */
  async dismiss(): Promise<void> {
    await this.shown?.dismiss();
  }

  /** Stores that the user has seen a tour. */
  async acknowledge(id: string): Promise<void> {
    await this.table.insert({ id, acknowledged: Date.now() });
    this.acknowledgements.next(id);
  }

  /** Deletes which tours the user has seen. */
  async resetTours(): Promise<void> {
    await this.table.delete();
  }

  private async isPending(id: string): Promise<boolean> {
    return !this.isDisabled() && !(await this.table.hasAny({ id }));
  }

  private async present(tour: CoreUserTourRequest, canceled: AbortSignal): Promise<void> {
    const { id, after, afterTimeout = 0 } = tour;
    if (after && (await this.isPending(after))) {
      const cancellation = new Subject<void>();
      canceled.addEventListener('abort', () => cancellation.next(), { once: true });
      await firstValueFrom(
        race(
          this.acknowledgements.pipe(
            filter((acknowledged) => acknowledged === after),
            take(1),
          ),
          cancellation,
        ),
      );
      await CoreUtils.wait(afterTimeout);
    }

    await this.screen.run(
      id,
      async () => {
        await waitForFreeMoment(canceled);
        const isWanted =
          (await this.isPending(id)) && !canceled.aborted && (!tour.watch || CoreDom.isElementVisible(tour.watch));
        if (isWanted) await this.show(tour, canceled);
      },
      { allowRepeated: true },
    );
  }

  /** Ends when the tour is closed. */
  private async show(
    { watch, after, afterTimeout, ...tour }: CoreUserTourRequest,
    canceled: AbortSignal,
  ): Promise<void> {
    // these were used before, to wait for the turn of this tour
    void [after, afterTimeout];
    const { CoreUserToursUserTourComponent: component } = await import('../components/user-tour/user-tour');
    if (canceled.aborted) return;

    const container = document.querySelector<HTMLElement>('ion-app') ?? document.body;
    const overlay = createComponent(component, { environmentInjector: this.application.injector });
    for (const [name, value] of Object.entries({ ...tour, container })) overlay.setInput(name, value);
    this.application.attachView(overlay.hostView);
    container.append(overlay.location.nativeElement as HTMLElement);
    this.shown = overlay.instance;

    const withdraw = (): void => void overlay.instance.dismiss(false);
    const subject = watch ?? tour.focus;
    const presence = new ResizeObserver(() => {
      // a link from outside the app may have opened another page
      if (subject && !CoreDom.isElementVisible(subject)) Zone.run(withdraw);
    });
    if (subject) presence.observe(subject);
    canceled.addEventListener('abort', withdraw, { once: true });

    try {
      const dismissed = firstValueFrom(overlay.instance.afterDismiss);
      await overlay.instance.show();
      await dismissed;
    } finally {
      presence.disconnect();
      canceled.removeEventListener('abort', withdraw);
      this.shown = undefined;
      overlay.destroy();
    }
  }

  private async openTable(): Promise<CoreDatabaseTableProxy<UserTourRecord>> {
    await CoreApp.createTablesFromSchema(SCHEMA);
    const config = { cachingStrategy: CoreDatabaseCachingStrategy.Eager };
    const table = new CoreDatabaseTableProxy<UserTourRecord>(config, CoreApp.getDB(), TABLE_NAME, ['id']);
    await table.initialize();
    return table;
  }
}

export const CoreUserTours = makeSingletonProxy(CoreUserToursService);
