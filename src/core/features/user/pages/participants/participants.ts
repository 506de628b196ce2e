/*
 * Shows a course's participants through a manager whose source is either the whole list or the
 * results of one search. The constructor reads the course and creates the manager; once the view
 * exists, the first load runs and the manager is started with the split view. Searching and
 * clearing both swap the source and load from the beginning, while scrolling adds to the current
 * source. All loads go through one method, which clears the failure flag after a success.
 */
import { type AfterViewInit, Component, inject, type OnDestroy, type OnInit, ViewChild } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { CoreRoutedItemsManagerSourcesTracker } from '@/core/classes/items-management/routed-items-manager-sources-tracker';
import { CoreSplitViewComponent } from '@/core/components/split-view/split-view';
import { CoreApp } from '@/core/services/app';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreUtils } from '@/core/services/utils';
import { CoreUserParticipantsManager } from '../../classes/participants-manager';
import { CoreUserParticipantsSource } from '../../classes/participants-source';
import { CoreUser } from '../../services/user';

/**
 * The participants of a course. A tap on one of them opens their profile or their grades, depending on the path of this
 * page.
 */
@Component({ selector: 'page-core-user-participants', templateUrl: './participants.html', standalone: false })
export class CoreUserParticipantsPage implements OnInit, AfterViewInit, OnDestroy {
  courseId!: number;
  participants?: CoreUserParticipantsManager;
  /**
   * Null stands for no search. An empty string would count as a search and get a source of its
   * own.
   */
  searchQuery: string | null = null;
  searchInProgress = false;
  searchEnabled = false;
  /** Whether the last page of the list could not be loaded. */
  fetchMoreParticipantsFailed = false;

  @ViewChild(CoreSplitViewComponent) splitView!: CoreSplitViewComponent;

  constructor() {
    try {
      this.courseId = CoreNavigator.getRequiredRouteNumberParam('courseId', { route: inject(ActivatedRoute) });
      // The course must be known first, as getSource() reads it. If it is missing, the manager
      // stays undefined, which is why the other methods use it with "?.".
      this.participants = new CoreUserParticipantsManager(this.getSource(), CoreUserParticipantsPage);
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      void CoreNavigator.back();
    }
  }

  ngOnInit(): void {
    this.searchEnabled = CoreUser.canSearchParticipantsInSite();
  }

  async ngAfterViewInit(): Promise<void> {
    await this.fetchInitialParticipants();
    // The split view is a view child, so it cannot be handed over before this hook.
    await this.participants?.start(this.splitView);
  }

  async ionViewDidEnter(): Promise<void> {
    if (this.participants?.loaded) await this.participants.start(); // otherwise the end of the first load does this
  }

  ngOnDestroy(): void {
    this.participants?.destroy();
  }

  async search(query: string): Promise<void> {
    CoreApp.closeKeyboard();
    this.searchInProgress = true;
    // A failed load is caught in fetchInitialParticipants(), so the flag below is cleared then
    // too.
    await this.show(query);
    this.searchInProgress = false;
  }

  async clearSearch(): Promise<void> {
    // Without a search the whole list is already the source, so there is nothing to load again.
    if (this.searchQuery === null) return;
    this.searchInProgress = false;
    await this.show(null);
  }

  async refreshParticipants(refresher?: HTMLIonRefresherElement): Promise<void> {
    // if one of these fails, the old list stays
    await CoreUtils.ignoreErrors(CoreUser.invalidateParticipantsList(this.courseId));
    await CoreUtils.ignoreErrors(this.fetchParticipants(true));
    void refresher?.complete();
  }

  async fetchMoreParticipants(complete: () => void): Promise<void> {
    try {
      await this.fetchParticipants(false);
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'Error loading more participants');
      this.fetchMoreParticipantsFailed = true;
    }
    // Runs after a failure too, so that the caller is not left waiting.
    complete();
  }

  /** Shows the results of a search or, with null, all participants. */
  private async show(query: string | null): Promise<void> {
    this.searchQuery = query;
    this.participants?.setSource(this.getSource(query));
    await this.fetchInitialParticipants();
  }

  private async fetchInitialParticipants(): Promise<void> {
    try {
      await this.fetchParticipants(true);
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'Error loading participants');
      this.participants?.reset();
      this.fetchMoreParticipantsFailed = true;
    }
  }

  private async fetchParticipants(reload: boolean): Promise<void> {
    await (reload ? this.participants?.reload() : this.participants?.load());
    // A load that throws does not get here, so its callers decide what a failure means.
    this.fetchMoreParticipantsFailed = false;
  }

  private getSource(query: string | null = null): CoreUserParticipantsSource {
    // The arguments identify the source: course 2 gives [2], and a search for "mei" in it gives
    // [2, 'mei']. The profile page builds the same arguments to swipe through the same list.
    return CoreRoutedItemsManagerSourcesTracker.getOrCreateSource(
      CoreUserParticipantsSource,
      query === null ? [this.courseId] : [this.courseId, query],
    );
  }
}
