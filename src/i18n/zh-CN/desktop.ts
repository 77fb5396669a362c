/**
 * Simplified Chinese texts for the desktop app: startup, updates, recovery after a failed start,
 * and the choice of what to do with an old local profile. `{version}`, `{percent}` and `{account}`
 * must keep their spelling. The percent sign is in the text, so `{percent}` takes a bare number:
 * 40 gives "正在下载… 40%". The word 资料 means the local profile and 数据 means data; mixing them up
 * would change what a warning says. Many texts state that nothing was deleted, changed or
 * uploaded, or that a binding is permanent, so a new wording must keep those statements exact.
 */
export const desktop = {
  'desktop.boot.loading': '正在加载 Quorvanel…',
  'desktop.boot.keyring': '系统现在可能会要求输入密钥环密码。Quorvanel 使用密钥环来加密保存你的登录信息。',
  'desktop.boot.failed_title': 'Quorvanel 未能完成启动',
  'desktop.boot.failed_body': '请关闭并重新打开应用。你的本地对话没有受到影响。',
  'desktop.update.title': 'Quorvanel 更新',
  'desktop.update.description': '检查 Quorvanel 是否有新版本。',
  'desktop.update.available_short': '有可用更新',
  'desktop.update.restart_ready': '重启以更新',
  'desktop.update.downloading_percent': '正在下载… {percent}%',
  'desktop.update.checking': '正在检查更新…',
  'desktop.update.available': 'Quorvanel {version} 现已推出。',
  'desktop.update.downloading': '正在下载已签名的更新。你可以继续使用 Quorvanel。',
  'desktop.update.ready': 'Quorvanel {version} 已可安装。',
  'desktop.update.up_to_date': 'Quorvanel {version} 已是最新版本。',
  'desktop.update.unsupported': '仅 macOS 安装版支持更新。',
  'desktop.update.release_notes': '更新说明',
  'desktop.update.release_notes_empty': '此版本包含改进和修复。',
  'desktop.update.later': '稍后',
  'desktop.update.download': '下载更新',
  'desktop.update.restart': '重启',
  'desktop.update.retry': '重试',
  'desktop.update.check': '检查更新',
  'desktop.update.error.network': 'Quorvanel 无法连接更新服务器。请检查网络连接后重试。',
  'desktop.update.error.invalid_release': '更新信息未能通过验证。Quorvanel 没有下载或安装该更新。',
  'desktop.update.error.download': '更新未能下载完成。请在网络稳定时重试。',
  'desktop.update.error.unknown': 'Quorvanel 无法完成更新检查。请重试。',
  'desktop.recovery.restarting': '正在重启 Quorvanel…',
  'desktop.recovery.verification_title': 'Quorvanel 无法验证你的登录状态',
  'desktop.recovery.verification_body':
    '在服务器验证当前会话之前，本地资料会保持锁定。请检查网络连接后重试。没有任何内容被更改或上传。',
  'desktop.recovery.session_title': '需要更新登录状态',
  'desktop.recovery.session_body': '保存的会话已过期或失效。请重试以刷新会话，或退出登录后重新登录。本地资料保持不变。',
  'desktop.recovery.configuration_title': '桌面端连接尚未配置',
  'desktop.recovery.configuration_body':
    'Quorvanel 无法使用当前服务器设置验证账号。请检查 Desktop 环境配置，然后重启应用。',
  'desktop.recovery.secure_storage_title': '无法安全保存登录信息',
  'desktop.recovery.secure_storage_body':
    '操作系统未提供加密时，Quorvanel 不会存储或使用账号凭据。请启用系统凭据服务，然后重试。',
  'desktop.recovery.profile_title': '无法打开此本地资料',
  'desktop.recovery.profile_body': '为保护数据，Quorvanel 没有打开此资料。请重启应用后重试；现有本地资料均未删除。',
  'desktop.recovery.profile_too_new_body':
    '此资料已被更新版本的 Quorvanel 使用过。请更新应用后重新启动。资料中的内容没有任何更改。',
  'desktop.recovery.profile_disk_full_body': '磁盘空间已满。请释放一些空间后重试。资料中的内容没有任何更改。',
  'desktop.recovery.profile_read_only_body':
    'Quorvanel 没有写入此资料所在文件夹的权限。请授予权限后重试。资料中的内容没有任何更改。',
  'desktop.recovery.profile_damaged_body':
    '此资料的文件已损坏。Quorvanel 可以将其另行保留，留住其中仍可读取的全部内容，并从云端取回缺失的部分。',
  'desktop.recovery.profile_set_aside': '另行保留并重启',
  'desktop.recovery.restart_loop_title': 'Quorvanel 已停止循环重启',
  'desktop.recovery.restart_loop_body':
    '自动重启后，登录和资料状态仍不可用，因此 Quorvanel 保持打开，不再重启。你的本地数据仍处于锁定状态且没有更改。请检查网络连接并重试一次，或退出登录。',
  'desktop.recovery.retry': '重启并重试',
  'desktop.account_conflict.title': '请选择如何处理旧的本地资料',
  'desktop.account_conflict.body':
    'Quorvanel 无法安全地将现有本地资料归到当前账号，因此保持其锁定。你可以在归属明确后恢复它，也可以保留它并为此账号创建单独的资料。',
  'desktop.account_conflict.sign_out': '退出登录',
  'desktop.account_conflict.signing_out': '正在退出登录…',
  'desktop.legacy_claim.title': '使用这份现有的本地资料？',
  'desktop.legacy_claim.checking_title': '正在检查此本地资料',
  'desktop.legacy_claim.checking_body': 'Quorvanel 正在安全验证你登录的账号，然后才会提供恢复选项。',
  'desktop.legacy_claim.verification_failed_title': 'Quorvanel 无法验证你的账号',
  'desktop.legacy_claim.verification_failed_body':
    '服务器无法验证当前登录状态时，恢复功能会保持锁定。请检查网络连接后重试。没有任何本地数据被更改或上传。',
  'desktop.legacy_claim.verified_body':
    '此资料由旧版 Quorvanel 创建，未绑定账号。其中保存的身份与你已验证的账号一致。不会删除任何内容，但继续后，此本地资料将永久绑定到你当前登录的账号。',
  'desktop.legacy_claim.unverified_body':
    '此资料由旧版 Quorvanel 创建，但其中没有可供 Quorvanel 验证的账号身份。仅当你确定此电脑上的对话属于当前登录账号时才继续。',
  'desktop.legacy_claim.authority_unverified_body':
    '这份旧资料已绑定到你已验证的账号，但没有记录由哪个 Quorvanel 部署创建。请先确认当前部署再使用，或保留它并创建单独的资料。没有任何本地数据被更改。',
  'desktop.legacy_claim.authority_confirm_body':
    '将此资料绑定到 {account} 当前的 Quorvanel 部署？这项永久保护可防止相同的账号 ID 在 localhost、预发布或其他生产环境中重复使用此资料。不会删除任何数据。',
  'desktop.legacy_claim.authority_conflict_body':
    '此本地资料已绑定到另一个 Quorvanel 部署。当前部署不会打开、更改或覆盖它。',
  'desktop.legacy_claim.invalid_binding_body':
    '此本地资料的归属记录已损坏或无法读取。Quorvanel 不会覆盖或公开此资料。没有任何本地数据被更改。',
  'desktop.legacy_claim.identity_conflict_body':
    '旧版 Quorvanel 保存的身份指向另一个账号。当前登录的账号无法认领此资料。',
  'desktop.legacy_claim.pristine_body':
    '这份旧的本地资料不含用户数据。经你确认后，Quorvanel 可以安全地将空缓存绑定到你已验证的账号。',
  'desktop.legacy_claim.retry_body': 'Quorvanel 启动期间资料状态发生了变化。请重新进行安全检查以继续。',
  'desktop.legacy_claim.claim_failed': '由于归属或登录状态发生变化，资料未被认领。请查看更新后的结果并重试。',
  'desktop.legacy_claim.claiming': '正在保护资料…',
  'desktop.legacy_claim.use_profile': '使用此本地资料',
  'desktop.legacy_claim.review': '查看归属',
  'desktop.legacy_claim.retry_verification': '重新验证',
  'desktop.legacy_claim.retry_startup': '重新检查',
  'desktop.legacy_claim.confirm_title': '确认此资料的归属',
  'desktop.legacy_claim.confirm_body':
    'Quorvanel 无法证明这些本地对话由谁创建。仅当你确定它们属于 {account} 时才绑定。绑定是永久的，不会删除任何数据。',
  'desktop.legacy_claim.current_account': '当前登录的账号',
  'desktop.legacy_claim.cancel': '取消',
  'desktop.legacy_claim.confirm': '是，绑定此资料',
  'desktop.legacy_claim.create_new_profile': '创建单独的资料',
  'desktop.legacy_claim.new_profile_title': '为此账号创建单独的资料？',
  'desktop.legacy_claim.new_profile_body':
    '旧的本地资料会原样保留并保持锁定。Quorvanel 将为当前账号创建单独的本地缓存，并将云端数据同步到其中。旧资料中的任何内容都不会被删除或覆盖。',
  'desktop.legacy_claim.creating_new_profile': '正在创建资料…',
  'desktop.legacy_claim.confirm_new_profile': '创建单独的资料',
  'desktop.legacy_claim.new_profile_failed':
    '登录或资料状态发生了变化，Quorvanel 无法创建单独的资料。请验证账号后重试。',
  'desktop.legacy_claim.unreadable_title': '无法打开旧的本地资料',
  'desktop.legacy_claim.unreadable_body':
    'Quorvanel 没有改动无法读取的资料。你可以保留它，并为当前账号创建单独的资料；旧资料中的文件不会被更改或删除。',
};
