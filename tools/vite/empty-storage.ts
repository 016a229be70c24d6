// Browser test files take turns in the same few pages, in no fixed order. Each begins with empty storage.
localStorage.clear();
sessionStorage.clear();
