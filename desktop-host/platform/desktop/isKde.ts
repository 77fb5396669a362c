/**
 * Transparent windows are managed only on KDE. It shows unmanaged windows above its own notifications, and under
 * Wayland gives them no keys. Unlike most window managers, it puts no frame around managed windows that don't want one.
 */
export const isKde = () => process.env.XDG_CURRENT_DESKTOP?.includes('KDE') ?? false;
