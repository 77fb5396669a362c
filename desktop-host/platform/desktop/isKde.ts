/**
 * Transparent windows and menus are managed only on KDE. It shows unmanaged windows above its own notifications, and
 * under Wayland gives them no keys. Unlike most window managers, it respects managed windows that don't want a frame.
 */
export const isKde = () => process.env.XDG_CURRENT_DESKTOP?.includes('KDE') ?? false;
