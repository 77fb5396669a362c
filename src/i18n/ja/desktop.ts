/**
 * Japanese desktop texts for starting up, updating, recovering from a failed start and claiming an
 * older local profile. Many bodies state that data was not changed, uploaded or deleted; each
 * holds only if the code path showing it really leaves the data alone. Specific profile faults,
 * such as a full disk or a damaged file, have a body but no title of their own. The claim texts
 * follow how far ownership is proven, and binding is described as irreversible, so that warning
 * must survive rewording. The percent sign is in the string: a bare 42 gives "42%".
 */
export const desktop = {
  'desktop.boot.loading': 'Quorvanel を起動しています…',
  'desktop.boot.keyring':
    'システムがキーリングのパスワードを求めることがあります。Quorvanel はキーリングを使って、サインイン情報を暗号化して保存します。',
  'desktop.boot.failed_title': 'Quorvanel を起動できませんでした',
  'desktop.boot.failed_body': 'アプリを閉じて、もう一度開いてください。ローカルの会話は変更されていません。',
  'desktop.update.title': 'Quorvanel アップデート',
  'desktop.update.description': 'Quorvanel の新しい署名済みバージョンがあるか確認します。',
  'desktop.update.available_short': 'アップデートがあります',
  'desktop.update.restart_ready': '再起動してアップデート',
  'desktop.update.downloading_percent': 'ダウンロード中… {percent}%',
  'desktop.update.checking': 'アップデートを確認中…',
  'desktop.update.available': 'Quorvanel {version} を利用できます。',
  'desktop.update.downloading':
    '署名済みのアップデートをダウンロードしています。Quorvanel はそのままお使いいただけます。',
  'desktop.update.ready': 'Quorvanel {version} をインストールする準備ができました。',
  'desktop.update.up_to_date': 'Quorvanel {version} は最新です。',
  'desktop.update.unsupported': 'アップデートは、インストール済みの macOS 版で利用できます。',
  'desktop.update.release_notes': 'リリースノート',
  'desktop.update.release_notes_empty': 'このリリースには改善と修正が含まれています。',
  'desktop.update.later': 'あとで',
  'desktop.update.download': 'アップデートをダウンロード',
  'desktop.update.restart': '再起動',
  'desktop.update.retry': 'もう一度試す',
  'desktop.update.check': 'アップデートを確認',
  'desktop.update.error.network': 'アップデートサーバーに接続できませんでした。接続を確認して再試行してください。',
  'desktop.update.error.invalid_release':
    'アップデートのメタデータを検証できませんでした。ダウンロードもインストールも行われていません。',
  'desktop.update.error.download':
    'アップデートのダウンロードが完了しませんでした。接続が安定しているときにもう一度お試しください。',
  'desktop.update.error.unknown': 'アップデートの確認を完了できませんでした。もう一度お試しください。',
  'desktop.recovery.restarting': 'Quorvanel を再起動しています…',
  'desktop.recovery.verification_title': 'サインインを確認できませんでした',
  'desktop.recovery.verification_body':
    'サーバーが現在のセッションを確認できるまで、ローカルプロフィールはロックされたままです。接続を確認して再試行してください。変更もアップロードも行われていません。',
  'desktop.recovery.session_title': '保存されたサインインの更新が必要です',
  'desktop.recovery.session_body':
    '保存されたセッションは期限切れか、無効になっています。再試行して更新するか、サインアウトしてからもう一度サインインしてください。ローカルプロフィールは変更されていません。',
  'desktop.recovery.configuration_title': 'デスクトップの接続が設定されていません',
  'desktop.recovery.configuration_body':
    '現在のサーバー設定ではアカウントを確認できません。Desktop の環境設定を確認してから、アプリを再起動してください。',
  'desktop.recovery.secure_storage_title': 'サインイン情報の安全な保存先を利用できません',
  'desktop.recovery.secure_storage_body':
    'オペレーティングシステムの暗号化がない場合、Quorvanel はアカウントの認証情報を保存も使用もしません。システムの資格情報サービスを有効にして、もう一度お試しください。',
  'desktop.recovery.profile_title': 'このローカルプロフィールを開けませんでした',
  'desktop.recovery.profile_body':
    'データを保護するため、プロフィールを閉じたままにしました。アプリを再起動してもう一度お試しください。既存のローカルプロフィールは削除されていません。',
  'desktop.recovery.profile_too_new_body':
    'このプロフィールは、より新しいバージョンの Quorvanel で使用されています。アプリをアップデートしてから、もう一度起動してください。プロフィールの内容は変更されていません。',
  'desktop.recovery.profile_disk_full_body':
    'ディスクに空き容量がありません。容量を空けてから、もう一度お試しください。プロフィールの内容は変更されていません。',
  'desktop.recovery.profile_read_only_body':
    'このプロフィールのフォルダに書き込む権限がありません。許可してから、もう一度お試しください。プロフィールの内容は変更されていません。',
  'desktop.recovery.profile_damaged_body':
    'このプロフィールのファイルは破損しています。ファイルを別に保管し、まだ読み取れる内容はすべて残したまま、足りない分をクラウドから取得できます。',
  'desktop.recovery.profile_set_aside': '別に保管して再起動',
  'desktop.recovery.restart_loop_title': '再起動の繰り返しを停止しました',
  'desktop.recovery.restart_loop_body':
    '自動で再起動してもサインインとプロフィールを利用できなかったため、再起動を繰り返さず、アプリを開いたままにしました。ローカルデータはロックされたままで、変更されていません。接続を確認してもう一度だけ再試行するか、サインアウトしてください。',
  'desktop.recovery.retry': '再起動してもう一度試す',
  'desktop.account_conflict.title': '以前のローカルプロフィールの扱いを選択してください',
  'desktop.account_conflict.body':
    '既存のローカルプロフィールを現在のアカウントに安全に割り当てられなかったため、ロックしたままにしました。所有者が明らかになってから復元することも、保持したままこのアカウント用に別のプロフィールを作成することもできます。',
  'desktop.account_conflict.sign_out': 'サインアウト',
  'desktop.account_conflict.signing_out': 'サインアウトしています…',
  'desktop.legacy_claim.title': 'この既存のローカルプロフィールを使用しますか？',
  'desktop.legacy_claim.checking_title': 'このローカルプロフィールを確認しています',
  'desktop.legacy_claim.checking_body': '復元の選択肢を表示する前に、サインイン中のアカウントを安全に確認しています。',
  'desktop.legacy_claim.verification_failed_title': 'アカウントを確認できませんでした',
  'desktop.legacy_claim.verification_failed_body':
    'サーバーが現在のサインインを確認できない間、復元はロックされたままです。接続を確認して再試行してください。ローカルデータは変更もアップロードもされていません。',
  'desktop.legacy_claim.verified_body':
    'このプロフィールは以前のバージョンの Quorvanel で作成され、アカウントに紐付けられていません。保存されている ID は確認済みのアカウントと一致します。データは削除されませんが、続行すると、このローカルプロフィールはサインイン中のアカウントに紐付けられ、元に戻せません。',
  'desktop.legacy_claim.unverified_body':
    'このプロフィールは以前のバージョンの Quorvanel で作成されましたが、確認できるアカウント ID が保存されていません。このコンピューターの会話がサインイン中のアカウントのものだと確信できる場合のみ続行してください。',
  'desktop.legacy_claim.authority_unverified_body':
    'この以前のプロフィールは確認済みのアカウントに紐付けられていますが、どの Quorvanel 環境で作成されたかは記録されていません。現在の環境を確認してから使用するか、保持したまま別のプロフィールを作成してください。ローカルデータは変更されていません。',
  'desktop.legacy_claim.authority_confirm_body':
    'このプロフィールを {account} の現在の Quorvanel 環境に紐付けますか？紐付けは元に戻せません。同じアカウント ID でも、localhost、ステージング、別の本番環境ではこのプロフィールを使えなくなります。データは削除されません。',
  'desktop.legacy_claim.authority_conflict_body':
    'このローカルプロフィールは、すでに別の Quorvanel 環境に紐付けられています。現在の環境で開いたり、変更、上書きしたりすることはありません。',
  'desktop.legacy_claim.invalid_binding_body':
    'ローカルプロフィールの所有記録が破損しているか、読み取れません。プロフィールを上書きしたり、内容を表示したりすることはありません。ローカルデータは変更されていません。',
  'desktop.legacy_claim.identity_conflict_body':
    '以前のバージョンの Quorvanel が保存した ID は、別のアカウントのものです。現在サインイン中のアカウントでこのプロフィールを引き継ぐことはできません。',
  'desktop.legacy_claim.pristine_body':
    'この以前のローカルプロフィールにはユーザーデータがありません。同意すると、空のキャッシュを確認済みのアカウントに安全に紐付けます。',
  'desktop.legacy_claim.retry_body':
    '起動中にプロフィールの状態が変わりました。続行するには、安全確認をやり直してください。',
  'desktop.legacy_claim.claim_failed':
    '所有者またはサインインの状態が変わったため、プロフィールを引き継ぎませんでした。更新された結果を確認して、もう一度お試しください。',
  'desktop.legacy_claim.claiming': 'プロフィールを保護しています…',
  'desktop.legacy_claim.use_profile': 'このローカルプロフィールを使用',
  'desktop.legacy_claim.review': '所有者を確認',
  'desktop.legacy_claim.retry_verification': 'もう一度確認',
  'desktop.legacy_claim.retry_startup': 'もう一度チェック',
  'desktop.legacy_claim.confirm_title': 'このプロフィールの所有者を確認',
  'desktop.legacy_claim.confirm_body':
    'このローカルの会話を誰が作成したのか、確認できませんでした。{account} のものだと確信できる場合のみ紐付けてください。紐付けは元に戻せません。データは削除されません。',
  'desktop.legacy_claim.current_account': '現在サインイン中のアカウント',
  'desktop.legacy_claim.cancel': 'キャンセル',
  'desktop.legacy_claim.confirm': 'はい、このプロフィールを紐付ける',
  'desktop.legacy_claim.create_new_profile': '別のプロフィールを作成',
  'desktop.legacy_claim.new_profile_title': 'このアカウント用に別のプロフィールを作成しますか？',
  'desktop.legacy_claim.new_profile_body':
    '以前のローカルプロフィールはそのままの場所に残り、ロックされたままになります。現在のアカウント用に別のローカルキャッシュを作成し、クラウドのデータを同期します。以前のプロフィールの内容は削除も上書きもされません。',
  'desktop.legacy_claim.creating_new_profile': 'プロフィールを作成しています…',
  'desktop.legacy_claim.confirm_new_profile': '別のプロフィールを作成',
  'desktop.legacy_claim.new_profile_failed':
    'サインインまたはプロフィールの状態が変わったため、別のプロフィールを作成できませんでした。アカウントを確認して、もう一度お試しください。',
  'desktop.legacy_claim.unreadable_title': '以前のローカルプロフィールを開けません',
  'desktop.legacy_claim.unreadable_body':
    '読み取れないプロフィールには手を加えていません。保持したまま、現在のアカウント用に別のプロフィールを作成できます。以前のプロフィールのファイルは変更も削除もされません。',
};
