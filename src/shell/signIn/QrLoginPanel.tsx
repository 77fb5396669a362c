/*
 * Shows the sign-in code and, over it, the progress of `useQrLogin`, which does all the work. The
 * code is drawn in each state that has a payload, so it stays in place beneath the notes for a
 * scan, a login or an expiry. An expired or failed session turns the overlay into a button that
 * starts a new run.
 */
import type { ReactNode } from 'react';
import { useLocale } from '../../i18n/localeStore';
import { AppIcon } from '../../kit/icons/AppIcon';
import { QrCode } from '../../kit/QrCode';
import { type QrLoginState, useQrLogin } from './useQrLogin';
import './QrLoginPanel.css';

interface QrLoginPanelProps {
  /** Width and height in px. */
  size: number;
  onAuthenticated?: () => void;
  autoRefresh?: boolean;
  /** Drawn over the centre of the code, which stays readable around it. */
  children?: ReactNode;
}

/** A QR code that signs this installation in when a phone scans it. */
export function QrLoginPanel({ size, onAuthenticated, autoRefresh = false, children }: QrLoginPanelProps) {
  // The wrapper gives the hook a function it can call even if the prop is missing.
  const { state, refresh } = useQrLogin({ onAuthenticated: () => onAuthenticated?.(), autoRefresh });
  return (
    // Always light, because a camera needs a dark code on a light background.
    <div className="qv-qr-login" data-theme="light" style={{ width: size, height: size }}>
      {'payload' in state && (
        <>
          <QrCode text={state.payload} />
          {children && <span className="qv-qr-login-centre">{children}</span>}
        </>
      )}
      <QrLoginOverlay state={state} onRefresh={refresh} />
    </div>
  );
}

function QrLoginOverlay({ state, onRefresh }: { state: QrLoginState; onRefresh: () => void }) {
  const { t } = useLocale();
  switch (state.status) {
    case 'active':
      return null;
    case 'creating':
      return <QrLoginNote isBusy text={t('auth.qr.loading')} />;
    case 'scanned':
      return <QrLoginNote text={t('auth.qr.scanned')} />;
    case 'authenticating':
      return <QrLoginNote isBusy text={t('auth.qr.connecting')} />;
    case 'expired':
      return <QrLoginRefresh text={t('auth.qr.expired')} onRefresh={onRefresh} />;
    case 'error':
      // An empty message means that the cause is unknown, so `||` is needed here: `??` would show
      // an empty text.
      return <QrLoginRefresh text={state.message || t('auth.qr.error')} onRefresh={onRefresh} />;
    default:
      // Fails to compile if a status is added to `QrLoginState` without a case here.
      return state satisfies never;
  }
}

function QrLoginNote({ text, isBusy = false }: { text: string; isBusy?: boolean }) {
  return (
    <div role="status" className="qv-qr-login-overlay">
      {isBusy && <AppIcon name="loading" size={18} className="qv-spin" />}
      {text}
    </div>
  );
}

function QrLoginRefresh({ text, onRefresh }: { text: string; onRefresh: () => void }) {
  const { t } = useLocale();
  return (
    <button type="button" className="qv-qr-login-overlay" onClick={onRefresh}>
      <strong>{text}</strong>
      <span>{t('auth.qr.refresh')}</span>
    </button>
  );
}
