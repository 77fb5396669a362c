/**
 * Russian texts for the desktop app's start, its updates, the recovery screens for a failed
 * sign-in or profile, and the linking of an old local profile to an account. Names in braces, such
 * as {percent}, {version} and {account}, are filled in later and must keep their spelling. Both
 * sentences with {account} need a dative, and current_account is worded in that case: "к текущему
 * аккаунту". Many bodies tell the user that nothing was changed, deleted or sent, so they have to
 * be revised whenever the app's handling of profiles changes.
 */
export const desktop = {
  'desktop.boot.loading': 'Загружаем Quorvanel…',
  'desktop.boot.keyring':
    'Сейчас система может запросить пароль от связки ключей. С её помощью Quorvanel хранит данные для входа в зашифрованном виде.',
  'desktop.boot.failed_title': 'Не удалось полностью запустить Quorvanel',
  'desktop.boot.failed_body': 'Закройте приложение и откройте его снова. Ваши локальные разговоры не изменились.',
  'desktop.update.title': 'Обновление Quorvanel',
  'desktop.update.description': 'Проверить, есть ли новая подписанная версия Quorvanel.',
  'desktop.update.available_short': 'Доступно обновление',
  'desktop.update.restart_ready': 'Перезапустить для обновления',
  'desktop.update.downloading_percent': 'Скачивание… {percent}%',
  'desktop.update.checking': 'Проверяем обновления…',
  'desktop.update.available': 'Доступна версия Quorvanel {version}.',
  'desktop.update.downloading': 'Скачиваем подписанное обновление. Можно продолжать работу в Quorvanel.',
  'desktop.update.ready': 'Quorvanel {version} готов к установке.',
  'desktop.update.up_to_date': 'У вас последняя версия: Quorvanel {version}.',
  'desktop.update.unsupported': 'Обновления доступны в установленной версии для macOS.',
  'desktop.update.release_notes': 'Что нового',
  'desktop.update.release_notes_empty': 'В этой версии есть улучшения и исправления.',
  'desktop.update.later': 'Позже',
  'desktop.update.download': 'Скачать обновление',
  'desktop.update.restart': 'Перезапустить',
  'desktop.update.retry': 'Повторить',
  'desktop.update.check': 'Проверить обновления',
  'desktop.update.error.network':
    'Quorvanel не удалось связаться с сервером обновлений. Проверьте подключение и повторите.',
  'desktop.update.error.invalid_release':
    'Не удалось проверить данные обновления. Quorvanel ничего не скачал и не установил.',
  'desktop.update.error.download': 'Обновление скачалось не полностью. Повторите, когда подключение будет стабильным.',
  'desktop.update.error.unknown': 'Quorvanel не удалось проверить обновления. Повторите попытку.',
  'desktop.recovery.restarting': 'Перезапускаем Quorvanel…',
  'desktop.recovery.verification_title': 'Quorvanel не удалось проверить ваш вход',
  'desktop.recovery.verification_body':
    'Локальные профили останутся закрытыми, пока сервер не подтвердит текущий сеанс. Проверьте подключение и повторите. Ничего не изменено и не отправлено.',
  'desktop.recovery.session_title': 'Сохранённый вход нужно обновить',
  'desktop.recovery.session_body':
    'Срок сохранённого сеанса истёк, или он больше не действует. Попробуйте обновить его либо выйдите и войдите снова. Локальные профили не изменились.',
  'desktop.recovery.configuration_title': 'Подключение Desktop не настроено',
  'desktop.recovery.configuration_body':
    'С текущими настройками сервера Quorvanel не может проверить учётную запись. Проверьте конфигурацию среды Desktop и перезапустите приложение.',
  'desktop.recovery.secure_storage_title': 'Защищённое хранилище для входа недоступно',
  'desktop.recovery.secure_storage_body':
    'Без шифрования средствами операционной системы Quorvanel не хранит и не использует данные для входа. Включите системную службу учётных данных и повторите.',
  'desktop.recovery.profile_title': 'Не удалось открыть этот локальный профиль',
  'desktop.recovery.profile_body':
    'Quorvanel не стал открывать профиль, чтобы защитить его данные. Перезапустите приложение и повторите; ни один локальный профиль не удалён.',
  'desktop.recovery.profile_too_new_body':
    'Этим профилем уже пользовалась более новая версия Quorvanel. Обновите приложение и запустите его снова. В профиле ничего не изменено.',
  'desktop.recovery.profile_disk_full_body':
    'На диске не осталось места. Освободите место и повторите. В профиле ничего не изменено.',
  'desktop.recovery.profile_read_only_body':
    'У Quorvanel нет права записи в папку этого профиля. Разрешите запись и повторите. В профиле ничего не изменено.',
  'desktop.recovery.profile_damaged_body':
    'Файл этого профиля повреждён. Quorvanel может отложить его, сохранить всё, что ещё читается, и загрузить недостающее из облака.',
  'desktop.recovery.profile_set_aside': 'Отложить и перезапустить',
  'desktop.recovery.restart_loop_title': 'Quorvanel остановил цикл перезапусков',
  'desktop.recovery.restart_loop_body':
    'После автоматического перезапуска вход и профиль по-прежнему были недоступны, поэтому Quorvanel остался открытым. Ваши локальные данные закрыты и не изменились. Проверьте подключение, повторите один раз или выйдите.',
  'desktop.recovery.retry': 'Перезапустить и повторить',
  'desktop.account_conflict.title': 'Решите, что делать со старым локальным профилем',
  'desktop.account_conflict.body':
    'Quorvanel оставил существующий локальный профиль закрытым, потому что не смог надёжно связать его с текущим аккаунтом. Его можно восстановить, когда станет ясно, чей он, или сохранить и создать для этого аккаунта отдельный профиль.',
  'desktop.account_conflict.sign_out': 'Выйти',
  'desktop.account_conflict.signing_out': 'Выходим…',
  'desktop.legacy_claim.title': 'Использовать этот локальный профиль?',
  'desktop.legacy_claim.checking_title': 'Проверяем локальный профиль',
  'desktop.legacy_claim.checking_body':
    'Прежде чем предложить восстановление, Quorvanel проверяет аккаунт, в который вы вошли.',
  'desktop.legacy_claim.verification_failed_title': 'Не удалось проверить аккаунт',
  'desktop.legacy_claim.verification_failed_body':
    'Пока сервер не может подтвердить текущий вход, восстановление закрыто. Проверьте подключение и повторите. Локальные данные не изменены и не отправлены.',
  'desktop.legacy_claim.verified_body':
    'Этот профиль создан старой версией Quorvanel без привязки к аккаунту. Сохранённые в нём данные совпадают с вашим проверенным аккаунтом. Ничего не будет удалено, но если продолжить, локальный профиль будет навсегда привязан к аккаунту, в который вы вошли.',
  'desktop.legacy_claim.unverified_body':
    'Этот профиль создан старой версией Quorvanel, и в нём нет данных аккаунта, которые Quorvanel мог бы проверить. Продолжайте, только если уверены, что разговоры на этом компьютере принадлежат аккаунту, в который вы вошли.',
  'desktop.legacy_claim.authority_unverified_body':
    'Этот старый профиль привязан к вашему проверенному аккаунту, но в нём не указано, в какой среде Quorvanel он создан. Подтвердите текущую среду, прежде чем использовать его, или сохраните его и создайте отдельный профиль. Локальные данные не изменены.',
  'desktop.legacy_claim.authority_confirm_body':
    'Привязать этот профиль к текущей среде Quorvanel и дать доступ к нему {account}? Эта постоянная защита не даёт тому же ID аккаунта использовать профиль на localhost, в тестовой или другой рабочей среде. Данные не удаляются.',
  'desktop.legacy_claim.authority_conflict_body':
    'Этот локальный профиль уже привязан к другой среде Quorvanel. Текущая среда не откроет, не изменит и не перезапишет его.',
  'desktop.legacy_claim.invalid_binding_body':
    'Запись о владельце локального профиля повреждена или не читается. Quorvanel не перезапишет её и не откроет профиль. Локальные данные не изменены.',
  'desktop.legacy_claim.identity_conflict_body':
    'Данные, сохранённые старой версией Quorvanel, указывают на другой аккаунт. Аккаунт, в который вы вошли, не может получить этот профиль.',
  'desktop.legacy_claim.pristine_body':
    'В этом старом локальном профиле нет данных пользователя. После вашего подтверждения Quorvanel может безопасно привязать пустой кэш к проверенному аккаунту.',
  'desktop.legacy_claim.retry_body':
    'Состояние профиля изменилось, пока Quorvanel запускался. Начните проверку заново, чтобы продолжить.',
  'desktop.legacy_claim.claim_failed':
    'Профиль не привязан, потому что изменился его владелец или ваш вход. Посмотрите новый результат и повторите.',
  'desktop.legacy_claim.claiming': 'Защищаем профиль…',
  'desktop.legacy_claim.use_profile': 'Использовать этот локальный профиль',
  'desktop.legacy_claim.review': 'Проверить владельца',
  'desktop.legacy_claim.retry_verification': 'Проверить аккаунт ещё раз',
  'desktop.legacy_claim.retry_startup': 'Проверить ещё раз',
  'desktop.legacy_claim.confirm_title': 'Подтвердите, что этот профиль ваш',
  'desktop.legacy_claim.confirm_body':
    'Quorvanel не смог установить, кто создал эти локальные разговоры. Привязывайте их к {account}, только если уверены, что они принадлежат этому аккаунту. Привязка постоянная, данные не удаляются.',
  'desktop.legacy_claim.current_account': 'текущему аккаунту',
  'desktop.legacy_claim.cancel': 'Отмена',
  'desktop.legacy_claim.confirm': 'Да, привязать профиль',
  'desktop.legacy_claim.create_new_profile': 'Создать отдельный профиль',
  'desktop.legacy_claim.new_profile_title': 'Создать отдельный профиль для этого аккаунта?',
  'desktop.legacy_claim.new_profile_body':
    'Старый локальный профиль останется на своём месте и будет по-прежнему закрыт. Quorvanel создаст отдельный локальный кэш для текущего аккаунта и синхронизирует туда его облачные данные. В старом профиле ничего не будет удалено или перезаписано.',
  'desktop.legacy_claim.creating_new_profile': 'Создаём профиль…',
  'desktop.legacy_claim.confirm_new_profile': 'Создать отдельный профиль',
  'desktop.legacy_claim.new_profile_failed':
    'Quorvanel не удалось создать отдельный профиль, потому что изменился ваш вход или состояние профиля. Проверьте аккаунт и повторите.',
  'desktop.legacy_claim.unreadable_title': 'Не удаётся открыть старый локальный профиль',
  'desktop.legacy_claim.unreadable_body':
    'Quorvanel не тронул нечитаемый профиль. Его можно сохранить и создать для текущего аккаунта отдельный профиль; ни один файл старого профиля не будет изменён или удалён.',
};
