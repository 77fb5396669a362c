import type { KeysUnder } from './defineCatalogue';

/** Names, addresses and units that read the same in every language. */
export type NamesInEnglish =
  | Exclude<KeysUnder<'connectors.app'>, `${string}_desc`>
  | KeysUnder<'settings.models.provider'>
  | 'auth.desktop_oauth.unknown_device'
  | 'auth.login.copyright'
  | 'chat.files.type_pdf'
  | 'chat.share_card.brand_name'
  | 'connectors.custom.url_placeholder_mcp'
  | 'model_selector.section.cloud'
  | 'notes.block.mermaid'
  | 'notes.canvas.node.link_placeholder'
  | 'notes.markdown'
  | 'reading.properties.sha256'
  | 'settings.general.ui_font_google_sans'
  | 'settings.general.ui_font_lato'
  | 'settings.models.base_url_placeholder'
  | 'settings.models.cloud_section'
  | 'settings.pet.size_value'
  | 'welcome.download.button_android'
  | 'welcome.download.button_ios';

/** The parts of messaging that only some languages translate: groups, stickers, media, replies, saved messages. */
export type MessagingInEnglish =
  | Exclude<
      KeysUnder<'messages.group'>,
      | KeysUnder<'messages.group.pin'>
      | 'messages.group.service_message_pinned'
      | 'messages.group.service_message_unpinned'
    >
  | KeysUnder<
      | 'messages.compose'
      | 'messages.media'
      | 'messages.message'
      | 'messages.prototype'
      | 'messages.saved'
      | 'messages.sticker'
    >
  | Exclude<KeysUnder<'messages.picker'>, KeysUnder<'messages.picker.category'>>
  | Exclude<KeysUnder<'messages.reply'>, 'messages.reply.jump_to'>
  | 'messages.reaction.add'
  | 'messages.reaction.label'
  | 'messages.send.discard'
  | 'messages.send.membership_changed'
  | 'messages.send.send_again'
  | 'messages.sidebar.groups';
