/*
 * Shows the rich text editor and the search and tag components. These examples are full components
 * with their own imports, unlike a bare template with a context class. `show` wraps such a
 * component in a gallery example, whose template creates it through `core-dynamic-component`.
 */
import { Component } from '@angular/core';
import { FormControl, ReactiveFormsModule } from '@angular/forms';
import { CoreEditorComponentsModule } from '@/core/features/editor/components/components.module';
import { CoreSearchComponentsModule } from '@/core/features/search/components/components.module';
import { CoreTagComponentsModule } from '@/core/features/tag/components/components.module';
import { CoreSharedModule } from '@/core/shared.module';
import type { GalleryExample } from './example';

const TEXT =
  '<h3>The keystone</h3><p>An arch <b>stands</b> because every stone <i>wants</i> to fall.</p><ul><li>Stone</li><li>Brick</li></ul>';

/**
 * Prints the value of the control as source text below the editor, so that the HTML it writes can
 * be read. Null appears as the word "null" and can be told from an empty string, which leaves the
 * box empty.
 */
@Component({
  selector: 'editor-example',
  template: `
    <form>
      <ion-list lines="full">
        <ion-item>
          <ion-label position="stacked" id="message-label">Message</ion-label>
          <core-rich-text-editor
            elementId="message"
            placeholder="Write your reply…"
            [control]="control"
            (contentChanged)="changes = changes + 1"
          >
          </core-rich-text-editor>
        </ion-item>
      </ion-list>
    </form>
    <pre style="white-space: pre-wrap">{{ control.value ?? 'null' }}</pre>
  `,
  imports: [CoreSharedModule, CoreEditorComponentsModule, ReactiveFormsModule],
})
class EditorExample {
  /**
   * With "empty" anywhere in the hash of the address, the editor starts with null instead of the
   * text. The hash is read once, when the component is created.
   */
  control = new FormControl<string | null>(location.hash.includes('empty') ? null : TEXT);
  changes = 0;
}

@Component({
  selector: 'search-example',
  template: `
    <core-search-box searchArea="gallery" (onSubmit)="searched = $event" (onClear)="searched = ''"></core-search-box>
    <p>{{ searched }}</p>
    <core-tag-list [tags]="tags"></core-tag-list>
    <core-tag-feed [items]="items"></core-tag-feed>
  `,
  imports: [CoreSearchComponentsModule, CoreTagComponentsModule],
})
class SearchExample {
  /**
   * The last submitted search. Clearing the box makes it empty again.
   */
  searched = '';
  /**
   * The position becomes the id, so the first tag is { id: 0, name: 'C#', rawname: 'C#' }. The #
   * and the & have a meaning of their own in addresses, and the & in HTML, too.
   */
  tags = ['C#', 'R&D', 'Bridges and how they stand', 'Stone'].map((rawname, id) => ({ id, name: rawname, rawname }));
  /**
   * One entry has an icon and the other an avatar, so the feed shows both kinds of picture.
   */
  items = [
    {
      heading: 'The keystone',
      url: '/mod/page/view.php?id=221',
      details: ['Bridges and how they stand'],
      iconUrl: 'assets/img/mod/page.svg',
    },
    {
      heading: 'Why is it not falling?',
      url: '/mod/forum/discuss.php?d=1',
      details: ['Posted by Mei Lin', 'in Your bridge'],
      avatarUrl: 'assets/img/user-avatar.png',
    },
  ];
}

/**
 * Each call makes a new context class, which keeps the component it was called with.
 */
const show = (title: string, component: object): GalleryExample => ({
  title,
  template: '<core-dynamic-component [component]="component"></core-dynamic-component>',
  context: class {
    /**
     * The right side is the parameter of `show`, not the field, as a field can only be reached
     * through `this`.
     */
    component = component;
  },
});

/**
 * Has to come after the components and `show`, as classes and constants can't be used before their
 * definition has run.
 */
export const editorExamples: GalleryExample[] = [
  show('Text editor', EditorExample),
  show('Search and tags', SearchExample),
];
