/**
 * Traditional Chinese texts for the desktop app, with the same keys and placeholders as the
 * simplified ones. They can't be made by converting characters, because the terms differ: the
 * local profile is 設定檔 here, and 資料 means data, while 资料 is the profile in the simplified texts. A
 * converted sentence about keeping a profile would speak of keeping data. Signing in is 登入 and
 * local is 本機. `{account}` occurs in both texts that ask for a permanent binding, so the user sees
 * which account gets the profile. A value that is missing would leave the braces visible in that
 * question.
 */
export const desktop = {
  'desktop.boot.loading': '正在載入 Quorvanel…',
  'desktop.boot.keyring': '系統現在可能會要求輸入鑰匙圈密碼。Quorvanel 使用鑰匙圈來加密儲存你的登入資訊。',
  'desktop.boot.failed_title': 'Quorvanel 無法完成啟動',
  'desktop.boot.failed_body': '請關閉並重新開啟應用程式。你的本機對話沒有受到影響。',
  'desktop.update.title': 'Quorvanel 更新',
  'desktop.update.description': '檢查 Quorvanel 是否有新版本。',
  'desktop.update.available_short': '有可用的更新',
  'desktop.update.restart_ready': '重新啟動以更新',
  'desktop.update.downloading_percent': '正在下載… {percent}%',
  'desktop.update.checking': '正在檢查更新…',
  'desktop.update.available': 'Quorvanel {version} 現已推出。',
  'desktop.update.downloading': '正在下載已簽署的更新。你可以繼續使用 Quorvanel。',
  'desktop.update.ready': 'Quorvanel {version} 已可安裝。',
  'desktop.update.up_to_date': 'Quorvanel {version} 已是最新版本。',
  'desktop.update.unsupported': '僅 macOS 安裝版支援更新。',
  'desktop.update.release_notes': '版本資訊',
  'desktop.update.release_notes_empty': '此版本包含改進與修正。',
  'desktop.update.later': '稍後',
  'desktop.update.download': '下載更新',
  'desktop.update.restart': '重新啟動',
  'desktop.update.retry': '再試一次',
  'desktop.update.check': '檢查更新',
  'desktop.update.error.network': 'Quorvanel 無法連線到更新伺服器。請檢查網路連線後重試。',
  'desktop.update.error.invalid_release': '更新資訊未能通過驗證。Quorvanel 沒有下載或安裝該更新。',
  'desktop.update.error.download': '更新未能下載完成。請在網路穩定時重試。',
  'desktop.update.error.unknown': 'Quorvanel 無法完成更新檢查。請重試。',
  'desktop.recovery.restarting': '正在重新啟動 Quorvanel…',
  'desktop.recovery.verification_title': 'Quorvanel 無法驗證你的登入狀態',
  'desktop.recovery.verification_body':
    '在伺服器驗證目前的工作階段之前，本機設定檔會保持鎖定。請檢查網路連線後重試。沒有任何內容被變更或上傳。',
  'desktop.recovery.session_title': '需要更新登入狀態',
  'desktop.recovery.session_body':
    '儲存的工作階段已過期或失效。請重試以重新整理，或登出後再次登入。本機設定檔保持不變。',
  'desktop.recovery.configuration_title': '桌面連線尚未設定',
  'desktop.recovery.configuration_body':
    'Quorvanel 無法使用目前的伺服器設定驗證帳號。請檢查 Desktop 環境設定，然後重新啟動應用程式。',
  'desktop.recovery.secure_storage_title': '無法安全儲存登入資訊',
  'desktop.recovery.secure_storage_body':
    '作業系統未提供加密時，Quorvanel 不會儲存或使用帳號憑證。請啟用系統憑證服務，然後重試。',
  'desktop.recovery.profile_title': '無法開啟此本機設定檔',
  'desktop.recovery.profile_body':
    '為了保護資料，Quorvanel 沒有開啟此設定檔。請重新啟動應用程式後重試；現有的本機設定檔都沒有被刪除。',
  'desktop.recovery.profile_too_new_body':
    '較新版本的 Quorvanel 已使用過此設定檔。請更新應用程式後重新啟動。設定檔中的內容沒有任何變更。',
  'desktop.recovery.profile_disk_full_body': '磁碟空間已滿。請釋出一些空間後重試。設定檔中的內容沒有任何變更。',
  'desktop.recovery.profile_read_only_body':
    'Quorvanel 沒有寫入此設定檔所在資料夾的權限。請授予權限後重試。設定檔中的內容沒有任何變更。',
  'desktop.recovery.profile_damaged_body':
    '此設定檔的檔案已損毀。Quorvanel 可以將它另外保留，留住其中仍可讀取的所有內容，並從雲端取回缺少的部分。',
  'desktop.recovery.profile_set_aside': '另外保留並重新啟動',
  'desktop.recovery.restart_loop_title': 'Quorvanel 已停止重複重新啟動',
  'desktop.recovery.restart_loop_body':
    '自動重新啟動後，登入與設定檔狀態仍無法使用，因此 Quorvanel 保持開啟，不再重新啟動。你的本機資料仍處於鎖定狀態，沒有變更。請檢查網路連線並重試一次，或登出。',
  'desktop.recovery.retry': '重新啟動並重試',
  'desktop.account_conflict.title': '請選擇如何處理舊的本機設定檔',
  'desktop.account_conflict.body':
    'Quorvanel 無法安全地將現有的本機設定檔歸到目前帳號，因此保持鎖定。你可以在確認歸屬後復原它，也可以保留它並為此帳號建立另一個設定檔。',
  'desktop.account_conflict.sign_out': '登出',
  'desktop.account_conflict.signing_out': '正在登出…',
  'desktop.legacy_claim.title': '使用這個現有的本機設定檔？',
  'desktop.legacy_claim.checking_title': '正在檢查此本機設定檔',
  'desktop.legacy_claim.checking_body': 'Quorvanel 正在安全地驗證你登入的帳號，之後才會提供復原選項。',
  'desktop.legacy_claim.verification_failed_title': 'Quorvanel 無法驗證你的帳號',
  'desktop.legacy_claim.verification_failed_body':
    '伺服器無法驗證目前的登入狀態時，復原功能會保持鎖定。請檢查網路連線後重試。沒有任何本機資料被變更或上傳。',
  'desktop.legacy_claim.verified_body':
    '此設定檔由舊版 Quorvanel 建立，未綁定帳號。其中儲存的身分與你已驗證的帳號相符。不會刪除任何內容，但繼續後，此本機設定檔將永久綁定到你目前登入的帳號。',
  'desktop.legacy_claim.unverified_body':
    '此設定檔由舊版 Quorvanel 建立，但其中沒有可供 Quorvanel 驗證的帳號身分。只有在你確定這台電腦上的對話屬於目前登入的帳號時才繼續。',
  'desktop.legacy_claim.authority_unverified_body':
    '這個舊設定檔已綁定到你已驗證的帳號，但沒有記錄由哪個 Quorvanel 部署建立。請先確認目前的部署再使用，或保留它並建立另一個設定檔。沒有任何本機資料被變更。',
  'desktop.legacy_claim.authority_confirm_body':
    '將此設定檔綁定到 {account} 目前的 Quorvanel 部署？這項永久保護可防止相同的帳號 ID 在 localhost、預備或其他正式環境中重複使用此設定檔。不會刪除任何資料。',
  'desktop.legacy_claim.authority_conflict_body':
    '此本機設定檔已綁定到另一個 Quorvanel 部署。目前的部署不會開啟、變更或覆寫它。',
  'desktop.legacy_claim.invalid_binding_body':
    '此本機設定檔的歸屬記錄已損毀或無法讀取。Quorvanel 不會覆寫或公開此設定檔。沒有任何本機資料被變更。',
  'desktop.legacy_claim.identity_conflict_body':
    '舊版 Quorvanel 儲存的身分指向另一個帳號。目前登入的帳號無法認領此設定檔。',
  'desktop.legacy_claim.pristine_body':
    '這個舊的本機設定檔不含使用者資料。經你確認後，Quorvanel 可以安全地將空的快取綁定到你已驗證的帳號。',
  'desktop.legacy_claim.retry_body': 'Quorvanel 啟動期間，設定檔狀態發生了變化。請重新進行安全檢查以繼續。',
  'desktop.legacy_claim.claim_failed': '由於歸屬或登入狀態發生變化，設定檔未被認領。請查看更新後的結果並重試。',
  'desktop.legacy_claim.claiming': '正在保護設定檔…',
  'desktop.legacy_claim.use_profile': '使用此本機設定檔',
  'desktop.legacy_claim.review': '查看歸屬',
  'desktop.legacy_claim.retry_verification': '重新驗證',
  'desktop.legacy_claim.retry_startup': '重新檢查',
  'desktop.legacy_claim.confirm_title': '確認此設定檔的歸屬',
  'desktop.legacy_claim.confirm_body':
    'Quorvanel 無法證明這些本機對話由誰建立。只有在你確定它們屬於 {account} 時才綁定。綁定是永久的，不會刪除任何資料。',
  'desktop.legacy_claim.current_account': '目前登入的帳號',
  'desktop.legacy_claim.cancel': '取消',
  'desktop.legacy_claim.confirm': '是，綁定此設定檔',
  'desktop.legacy_claim.create_new_profile': '建立另一個設定檔',
  'desktop.legacy_claim.new_profile_title': '為此帳號建立另一個設定檔？',
  'desktop.legacy_claim.new_profile_body':
    '舊的本機設定檔會原封不動地保留並保持鎖定。Quorvanel 將為目前帳號建立獨立的本機快取，並將雲端資料同步到其中。舊設定檔中的任何內容都不會被刪除或覆寫。',
  'desktop.legacy_claim.creating_new_profile': '正在建立設定檔…',
  'desktop.legacy_claim.confirm_new_profile': '建立另一個設定檔',
  'desktop.legacy_claim.new_profile_failed':
    '登入或設定檔狀態發生了變化，Quorvanel 無法建立另一個設定檔。請驗證帳號後重試。',
  'desktop.legacy_claim.unreadable_title': '無法開啟舊的本機設定檔',
  'desktop.legacy_claim.unreadable_body':
    'Quorvanel 沒有更動無法讀取的設定檔。你可以保留它，並為目前帳號建立另一個設定檔；舊設定檔中的檔案不會被變更或刪除。',
};
