import x11 from 'x11';
x11.createClient({ display: process.env.DISPLAY }, (e, s) => { const X = s.client; X.require('screen-saver', (e, ss) => { if (e) { console.log(e); process.exit(); } let n = 0; const q = () => ss.QueryInfo(s.screen[0].root, (e, i) => { console.log(e, i.idle); if (++n > 55) process.exit(); setTimeout(q, 1000); }); q(); }); });
