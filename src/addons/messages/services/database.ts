import type { CoreSiteSchema } from '@/core/classes/database/schema';

export const ADDON_MESSAGES_USER_TABLE = 'addon_messages_offline_messages';
export const ADDON_MESSAGES_CONVERSATION_TABLE = 'addon_messages_offline_conversation_messages';

interface MessageColumns {
  /** In milliseconds by the site's clock. */
  timecreated: number;
  /** 1 when the device was offline as it was stored, or at a sync since then. */
  deviceoffline: number;
  /** 0 when it was never sent, so that the site can't have it. */
  wassent: number;
  /**
   * JSON with the `others` of `Sent`: what the site had confirmed before this message was sent.
   */
  others?: string | null;
}

export interface AddonMessagesUserDBRecord extends MessageColumns {
  touserid: number;
  useridfrom: number;
  smallmessage: string;
}

export interface AddonMessagesConversationDBRecord extends MessageColumns {
  conversationid: number;
  text: string;
  /** JSON of what is shown of the conversation. */
  conversation: string;
}

const COLUMNS = [
  ...['timecreated', 'deviceoffline', 'wassent'].map((name) => ({ name, type: 'INTEGER' as const })),
  { name: 'others', type: 'TEXT' as const },
];

export const ADDON_MESSAGES_SCHEMA: CoreSiteSchema = {
  name: 'AddonMessagesOfflineProvider',
  version: 2,
  unsent: [ADDON_MESSAGES_USER_TABLE, ADDON_MESSAGES_CONVERSATION_TABLE],
  tables: [
    {
      name: ADDON_MESSAGES_USER_TABLE,
      columns: [
        { name: 'touserid', type: 'INTEGER' },
        { name: 'useridfrom', type: 'INTEGER' },
        { name: 'smallmessage', type: 'TEXT' },
        ...COLUMNS,
      ],
      primaryKeys: ['touserid', 'smallmessage', 'timecreated'],
    },
    {
      name: ADDON_MESSAGES_CONVERSATION_TABLE,
      columns: [
        { name: 'conversationid', type: 'INTEGER' },
        { name: 'text', type: 'TEXT' },
        { name: 'conversation', type: 'TEXT' },
        ...COLUMNS,
      ],
      primaryKeys: ['conversationid', 'text', 'timecreated'],
    },
  ],
};
